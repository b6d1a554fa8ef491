root ()
	_part () // .css
		body ()
			color (out) // balancefont
			background (out) // background
			font-family (out) // sans-serif
			font-size (out) // 1.2em
			line-height (out) // 1.6
			max-width (out) // 34em
			margin (out) // 0 auto
			padding (out) // 1em
		a ()
			color (out) // link
		a:visited ()
			color (out) // visited
		h1 ()
			color (out) // mainfont
			background (out) // main
			text-align (out) // center
			padding (out) // 0.4em
		h2 ()
			color (out) // accentfont
			background (out) // accent
			font-size (out) // 1.2em
			margin (out) // 2em 0 0.8em
			padding (out) // 0.3em 0.6em
		h3, li ()
			color (out) // subfont
			background (out) // sub
			font-size (out) // 1em
			margin (out) // 0.5em 0
			padding (out) // 0.4em 0.8em
		pre ()
			background (out) // balance
			overflow (out) // auto
			padding (out) // 0.8em 1em
		img, embed, object ()
			max-width (out) // 100%
		img[width] ()
			height (out) // auto
