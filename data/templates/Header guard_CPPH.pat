root ()
	#ifndef () // NAME_H
		#define () // NAME_H
		_ ()
