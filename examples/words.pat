root () //  %% File: words.c CRLF Date            Author        number of nodes CRLF 2026/3/7        QZ            19 CRLF  CRLF Word count CRLF Counts lines, words and characters of what it reads.
	#include () // <ctype.h>
	#include () // <stdio.h>
	main () // int
		lines (out) // long  0
		words (out) // long  0
		characters (out) // long  0
		inWord (out) // int  0
		c (out) // int
		while () // (c = getchar()) != EOF
			characters (inout) // ++
			if () // c == '\n'
				lines (inout) // ++
			if () // isspace(c)
				inWord (out) //   0
			elseif () // !inWord
				inWord (out) //   1
				words (inout) // ++
		printf () // "%ld lines, %ld words, %ld characters\n", lines, words, characters
		return () // 0
