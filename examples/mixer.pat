root () //  %% File: mixer.html CRLF Date            Author        number of nodes CRLF 2026/3/7        QZ            62 CRLF  CRLF Colour mixer CRLF Three sliders mix a colour; a click on it finds another one.
	!DOCTYPE () // html
	html ()
		lang (out) //  en
		head ()
			meta ()
				charset (out) //  utf-8
			title () //  %% Colour mixer
			style ()
				body ()
					font (out) // 16px sans-serif
					margin (out) // 3em auto
					max-width (out) // 20em
				#colour ()
					border-radius (out) // 8px
					cursor (out) // pointer
					font-size (out) // 2em
					margin-bottom (out) // 1em
					padding (out) // 2em 0
					text-align (out) // center
				input ()
					display (out) // block
					width (out) // 100%
				#red ()
					accent-color (out) // red
				#green ()
					accent-color (out) // green
				#blue ()
					accent-color (out) // blue
		body ()
			h1 () //  %% Colour mixer
			div ()
				id (out) //  colour
				onclick (out) //  surprise()
			input ()
				id (out) //  red
				type (out) //  range
				max (out) //  255
				oninput (out) //  mix()
			input ()
				id (out) //  green
				type (out) //  range
				max (out) //  255
				oninput (out) //  mix()
			input ()
				id (out) //  blue
				type (out) //  range
				max (out) //  255
				oninput (out) //  mix()
			script ()
				parts (out) // const  ["red", "green", "blue"].map(name => document.getElementById(name))
				mix () //  %% Shows the colour of the three sliders with its name.
					values (out) // const  parts.map(part => Number(part.value))
					name (out) // const  "#" + values.map(value => value.toString(16).padStart(2, "0")).join("")
					colour (out) // const  document.getElementById("colour")
					colour.textContent (out) //  name
					colour.style.background (out) //  name
					colour.style.color (out) //  values[0] * 3 + values[1] * 6 + values[2] > 1280 ? "black" : "white"
				surprise ()
					for () // const part of parts
						part.value (out) //  Math.floor(Math.random() * 256)
					mix ()
				mix ()
