root ()
	Main () +
		main () $ / // void
			args (in) & // String[]
			System.out.println () // args.length
