root () //  %% File: library.sql CRLF Date            Author        number of nodes CRLF 2026/3/7        QZ            12 CRLF  CRLF Library CRLF Books and who has them: sqlite3 :memory: ".read library.sql"
	books () //  %% What is on the shelves.
		id (out) // integer primary key
		title (out) // text not null
		author (out) // text
	loans () //  %% Who has which book.
		book (out) // integer references books
		reader (out) // text not null
		since (out) // date
	insert into books values () // (1, 'Emma', 'Austen'), (2, 'Dune', 'Herbert'), (3, 'Persuasion', 'Austen')
	insert into loans values () // (2, 'Ann', '2026-03-01')
	_ ()
	select () // title from books CRLF where id not in (select book from loans) CRLF order by title %% What is there?
