root ()
	Summary () //  %% The result in three sentences.
	Background () //  %% Why this was done.
	Work ()
		Method () //  %% How it was done.
		Results () //  %% What came out.
	Conclusion () //  %% What follows from it.
