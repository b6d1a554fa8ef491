root ()
	foreach () // my $argument (@ARGV)
		print () // "$argument\n"
