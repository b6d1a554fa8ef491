root ()
	Name () + //  %% What it stands for.
		__init__ ()
			self (in) &
			value (in) &
			self.value (out) //   value
