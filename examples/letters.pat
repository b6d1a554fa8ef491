root () //  %% File: letters.py CRLF Date            Author        number of nodes CRLF 2026/3/7        QZ            23 CRLF  CRLF Letters of a text CRLF Counts how often each letter occurs and draws the most frequent ones as bars.
	_text () //  %% #!/usr/bin/env python3
	import () // sys
	Tally () + //  %% How often each letter has occurred.
		__init__ ()
			self (in) &
			self.counts (out) //  {}
		add ()
			self (in) &
			text (in) &
			for () // letter in text.lower()
				if () // letter.isalpha()
					self.counts[letter] (out) //  self.counts.get(letter, 0) + 1
		most () //  %% The letters with their counts, the most frequent first.
			self (in) &
			limit (in) & //  10
			order (out) //  lambda letter: (-self.counts[letter], letter)
			return () // [(letter, self.counts[letter]) for letter in sorted(self.counts, key=order)[:limit]]
	tally (out) //  Tally()
	for () // line in sys.stdin
		tally.add () // line
	top (out) //  max(tally.counts.values(), default=0)
	for () // letter, count in tally.most()
		print () // (letter, "#" * round(40 * count / top), count)
