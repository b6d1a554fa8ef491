root ()
	body ()
		color (out) // balancefont
		background (out) // background
		margin (out) // 0 auto
	a ()
		color (out) // link
	h1 ()
		color (out) // main
