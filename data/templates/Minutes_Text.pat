root ()
	Present () //  %% Who took part.
	Topics ()
		First topic () //  %% What was said. CRLF What was decided.
	To do () -
		Task () - //  %% Who, until when.
	Next meeting () //  %% Day and place.
