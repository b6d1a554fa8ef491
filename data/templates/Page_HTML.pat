root ()
	html ()
		head ()
			title () //  %% Title
		body ()
			h1 () //  %% Title
			p () //  %% Text
