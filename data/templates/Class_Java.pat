root ()
	Name () + //  %% What it stands for.
		value (out) ` // int
		Name () $
			value (in) & // int
			this.value (out) //   value
		getValue () $ // int
			return () // value
