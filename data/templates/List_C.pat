root ()
	Item () + // typedef struct
		value (out) // int
		next (out) // struct Item *
	AddItem () / // void %% Puts it in front.
		first (in) & // Item **
		item (in) & // Item *
		item->next (out) //   *first
		*first (out) //   item
