root ()
	Clear ()
		Main (out) // #2f5d8a
		MainFont (out) // #ffffff
		Sub (out) // #dce8f3
		SubFont (out) // #1d3b57
		Balance (out) // #f4f7fa
		BalanceFont (out) // #333333
		Accent (out) // #c8553d
		AccentFont (out) // #ffffff
		Link (out) // #2463a8
		Visited (out) // #6b4f9a
		Background (out) // #ffffff
	Plain ()
		Main (out) // #ffffff
		MainFont (out) // #000000
		Sub (out) // #ffffff
		SubFont (out) // #000000
		Balance (out) // #ffffff
		BalanceFont (out) // #000000
		Accent (out) // #000000
		AccentFont (out) // #ffffff
		Link (out) // #0000cc
		Visited (out) // #551a8b
		Background (out) // #ffffff
	Original ()
		Main (out) // #9898cd
		MainFont (out) // #ffffff
		Sub (out) // #e4e4f4
		SubFont (out) // #33335c
		Balance (out) // #f5f5fb
		BalanceFont (out) // #333333
		Accent (out) // #c83000
		AccentFont (out) // #ffffff
		Link (out) // #4040a0
		Visited (out) // #806090
		Background (out) // #ffffff
	Forest ()
		Main (out) // #3d6b4f
		MainFont (out) // #ffffff
		Sub (out) // #dfeadf
		SubFont (out) // #24402f
		Balance (out) // #f5f8f3
		BalanceFont (out) // #2f332f
		Accent (out) // #b8762b
		AccentFont (out) // #ffffff
		Link (out) // #2d7048
		Visited (out) // #6f6a3a
		Background (out) // #fdfefb
	Paper ()
		Main (out) // #6b4a35
		MainFont (out) // #fffaf0
		Sub (out) // #efe3d0
		SubFont (out) // #4a3426
		Balance (out) // #f8f1e4
		BalanceFont (out) // #3b3129
		Accent (out) // #a33b2a
		AccentFont (out) // #fffaf0
		Link (out) // #8a4b20
		Visited (out) // #6d5a70
		Background (out) // #fbf6ea
	Night ()
		Main (out) // #31435c
		MainFont (out) // #f0f4fa
		Sub (out) // #26303f
		SubFont (out) // #d5dfee
		Balance (out) // #1f2731
		BalanceFont (out) // #d0d6df
		Accent (out) // #e0a458
		AccentFont (out) // #1a1f27
		Link (out) // #7fb2ea
		Visited (out) // #b9a0e0
		Background (out) // #171c23
