root ()
