root ()
	_part () // .css
		body ()
			color (out) // mainfont
			background (out) // main
			font-family (out) // monospace
			line-height (out) // 1.7
			max-width (out) // 44em
			margin (out) // 0 auto
			padding (out) // 1em
		a, a:visited ()
			color (out) // mainfont
			font-weight (out) // bold
		h1 ()
			text-align (out) // center
			letter-spacing (out) // 0.1em
		h2, h3 ()
			color (out) // accentfont
			background (out) // accent
			font-size (out) // 1.1em
			padding (out) // 0.3em 0.6em
		p, pre, ul, table ()
			color (out) // balancefont
			background (out) // balance
			border (out) // 3px double
			border-color (out) // accent
			padding (out) // 0.8em 1.2em
		ul a, p a, td a ()
			color (out) // link
		img, embed, object ()
			max-width (out) // 100%
		img[width] ()
			height (out) // auto
