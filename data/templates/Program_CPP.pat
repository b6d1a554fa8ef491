root ()
	#include () // <iostream>
	main () // int
		argc (in) & // int
		argv (in) & // char *[]
		for () // int i = 1; i < argc; i++
			std::cout (out) //   argv[i] << '\n'
		return () // 0
