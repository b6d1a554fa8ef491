root ()
	ARGV.each () ~
		argument (in) & ~
		puts () // argument
