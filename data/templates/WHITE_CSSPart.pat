root ()
	_part () // .css
		body ()
			color (out) // #222222
			background (out) // #ffffff
			font-family (out) // serif
			line-height (out) // 1.6
			max-width (out) // 42em
			margin (out) // 0 auto
			padding (out) // 1em
		a ()
			color (out) // link
		a:visited ()
			color (out) // visited
		h1, h2, h3, h4 ()
			font-weight (out) // normal
			margin (out) // 1.4em 0 0.5em
		pre ()
			border-left (out) // 1px solid #999999
			overflow (out) // auto
			padding-left (out) // 1em
		table ()
			border-collapse (out) // collapse
			margin (out) // 1em 0
		th, td ()
			border-bottom (out) // 1px solid #cccccc
			padding (out) // 0.3em 0.7em
			text-align (out) // left
		img, embed, object ()
			max-width (out) // 100%
		img[width] ()
			height (out) // auto
