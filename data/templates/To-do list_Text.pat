root ()
	Today () -
		First task () -
		Second task () -
	This week () -
		Another task () -
