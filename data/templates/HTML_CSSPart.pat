root ()
	_part () // .css
		body ()
			color (out) // balancefont
			background (out) // background
			font-family (out) // sans-serif
			line-height (out) // 1.6
			max-width (out) // 46em
			margin (out) // 0 auto
			padding (out) // 1em
		a ()
			color (out) // link
		a:visited ()
			color (out) // visited
		h1 ()
			color (out) // mainfont
			background (out) // main
			font-size (out) // 1.7em
			padding (out) // 0.4em 0.6em
			margin (out) // 0 0 1em
		h2 ()
			color (out) // subfont
			background (out) // sub
			font-size (out) // 1.3em
			padding (out) // 0.3em 0.6em
			margin (out) // 1.6em 0 0.8em
		h3 ()
			color (out) // subfont
			border-left (out) // 0.3em solid
			border-color (out) // main
			font-size (out) // 1.1em
			padding-left (out) // 0.5em
			margin (out) // 1.4em 0 0.6em
		h4, h5, h6 ()
			color (out) // subfont
			font-size (out) // 1em
			margin (out) // 1.2em 0 0.4em
		h1 a, h1 a:visited ()
			color (out) // mainfont
		h2 a, h2 a:visited ()
			color (out) // subfont
		pre ()
			color (out) // balancefont
			background (out) // balance
			overflow (out) // auto
			padding (out) // 0.8em 1em
		table ()
			border-collapse (out) // collapse
			margin (out) // 1em 0
		th ()
			color (out) // mainfont
			background (out) // main
			padding (out) // 0.3em 0.7em
		td ()
			border (out) // 1px solid
			border-color (out) // sub
			padding (out) // 0.3em 0.7em
		td p ()
			margin (out) // 0.2em 0
		img, embed, object ()
			max-width (out) // 100%
		img[width] ()
			height (out) // auto
		.path, .lastupdate ()
			font-size (out) // 0.85em
		.path ()
			padding (out) // 0.6em 0
		.category ()
			color (out) // accentfont
			background (out) // accent
			display (out) // inline-block
			font-size (out) // 0.85em
			padding (out) // 0.1em 0.6em
