root ()
	for ()
		for () // int i = 0; i < |; i++
			_ ()
	while ()
		while () // |
			_ ()
	if ()
		if () // |
			_ ()
		else ()
			_ ()
	switch ()
		switch () // |
			case () // 0
				break ()
			default ()
				break ()
	struct ()
		|Name () + // struct
			value (out) // int
	function ()
		|name () // int
			x (in) & // int
			return () // x
	printf () // printf () // "|\n" %% printf("|\n")
	return () // return () // | %% return |
	sizeof () // sizeof () // | %% sizeof(|)
	#include () // #include () // <|> %% #include <|>
