root () //  %% File: guess.c CRLF Date            Author        number of nodes CRLF 2026/3/7        QZ            27 CRLF  CRLF Guessing game CRLF The program guesses a number between 1 and 100. Answer h (too high), l (too low) or y (yes).
	#include () // <stdio.h>
	Ask () / // char %% The first letter of the answer; "y" when there is none any more.
		guess (in) & // int
		answer (out) // char[16]
		printf () // "%d? ", guess
		if () // !fgets(answer, sizeof answer, stdin)
			return () // 'y'
		return () // answer[0]
	main () // int
		low (out) // int  1
		high (out) // int  100
		tries (out) // int  0
		while () // low <= high
			guess (out) // int  (low + high) / 2
			tries (inout) // ++
			switch () // Ask(guess)
				case () // 'h'
					high (out) //   guess - 1
					break ()
				case () // 'l'
					low (out) //   guess + 1
					break ()
				default ()
					printf () // "%d tries.\n", tries
					return () // 0
		puts () // "That can't be."
		return () // 1
