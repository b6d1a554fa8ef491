root () //  %% File: life.c CRLF Date            Author        number of nodes CRLF 2026/3/7        QZ            52 CRLF  CRLF Gliders and their kin CRLF Each cell lives on with two or three neighbours, CRLF and a dead one wakes with exactly three. CRLF ./life [generations] draws in the terminal; "./life 0" shows the first board only.
	#define () // _DEFAULT_SOURCE
	#include () // <stdio.h>
	#include () // <stdlib.h>
	#include () // <string.h>
	#include () // <unistd.h>
	_ () + // enum
		kWidth (out) //   64
		kHeight (out) //   24
	Board () + // typedef struct
		cells (out) // unsigned char[kHeight][kWidth]
	kStart (out) // static const char * const[]  {"                        O", "                      O O", "            OO      OO            OO", "           O   O    OO            OO", "OO        O     O   OO", "OO        O   O OO    O O", "          O     O       O", "           O   O", "            OO"}
	Load () / // void %% Puts the pattern into an empty board.
		board (in) & // Board *
		memset () // board, 0, sizeof *board
		for () // size_t row = 0; row < sizeof kStart / sizeof *kStart; row++
			for () // size_t column = 0; kStart[row][column]; column++
				board->cells (out) // [row + 1][column + 1]  kStart[row][column] == 'O'
	CountNeighbours () / // int %% The board has no edge: what leaves it on one side comes back on the other.
		board (in) & // const Board *
		row (in) & // int
		column (in) & // int
		sum (out) // int  0
		for () // int y = row + kHeight - 1; y <= row + kHeight + 1; y++
			for () // int x = column + kWidth - 1; x <= column + kWidth + 1; x++
				sum (inout) // += board->cells[y % kHeight][x % kWidth]
		return () // sum - board->cells[row][column]
	Step () / // void
		board (in) & // Board *
		old (out) // const Board  *board
		for () // int row = 0; row < kHeight; row++
			for () // int column = 0; column < kWidth; column++
				neighbours (out) // int  CountNeighbours(&old, row, column)
				board->cells (out) // [row][column]  neighbours == 3 || (neighbours == 2 && old.cells[row][column])
	Draw () / // void
		board (in) & // const Board *
		for () // int row = 0; row < kHeight; row++
			for () // int column = 0; column < kWidth; column++
				putchar () // board->cells[row][column] ? 'O' : ' '
			putchar () // '\n'
	main () // int
		argc (in) & // int
		argv (in) & // char **
		generations (out) // int  argc > 1 ? atoi(argv[1]) : 300
		board (out) // Board
		Load () // &board
		Draw () // &board
		for () // int i = 0; i < generations; i++
			Step () // &board
			printf () // "\033[%dA", kHeight %% Back to the first line.
			Draw () // &board
			usleep () // 50000
		return () // 0
