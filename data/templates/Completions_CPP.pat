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
	class ()
		|Name () +
			value (out) // int
	function ()
		|name () // int
			x (in) & // int
			return () // x
	return () // return () // | %% return |
	#include () // #include () // <|> %% #include <|>
	static_cast () // static_cast<|>() %% static_cast<|>()
