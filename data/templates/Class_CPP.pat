root ()
	Name () + //  %% What it stands for.
		Name () $ // explicit
			value (in) & // int
			value_ (out) * // value
		value () ^ $ // int
			return () // value_
		value_ (out) // int
