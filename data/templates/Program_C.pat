root ()
	#include () // <stdio.h>
	main () // int
		argc (in) & // int
		argv (in) & // char *[]
		for () // int i = 1; i < argc; i++
			puts () // argv[i]
		return () // 0
