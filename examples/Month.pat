root () //  %% File: Month.java CRLF Date            Author        number of nodes CRLF 2026/3/7        QZ            32 CRLF  CRLF Month CRLF Prints the calendar of a month: java Month.java 2026 3
	Month () + $ //  %% A month of a year.
		year (out) % ` // int
		month (out) % ` // int
		Month ()
			year (in) & // int
			month (in) & // int
			this.year (out) //  year
			this.month (out) //  month
		isLeap () // boolean
			return () // year % 4 == 0 && year % 100 != 0 || year % 400 == 0
		days () // int
			if () // month == 2
				return () // isLeap() ? 29 : 28
			return () // 30 + (month + month / 8) % 2
		firstDay () // int %% Of the week, 0 for Monday.
			shift (out) // int[]  {0, 3, 2, 5, 0, 3, 5, 1, 4, 6, 2, 4}
			y (out) // int  month < 3 ? year - 1 : year %% the year begins in March
			return () // (y + y / 4 - y / 100 + y / 400 + shift[month - 1]) % 7
		print () // void
			System.out.println () // "Mo Tu We Th Fr Sa Su"
			first (out) // int  firstDay()
			for () // int i = 0; i < first; i++
				System.out.print () // "   "
			for () // int day = 1; day <= days(); day++
				isLast (out) // boolean  day == days() || (first + day) % 7 == 0
				System.out.printf () // "%2d%s", day, isLast ? "\n" : " "
		main () $ // void
			args (in) & // String[]
			if () // args.length == 2
				new Month(Integer.parseInt(args[0]), Integer.parseInt(args[1])).print ()
			else ()
				System.out.println () // "Which month? For example: java Month.java 2026 3"
