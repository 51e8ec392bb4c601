' Literals that are joined become one text; the parts stay what they are.
const LINE1 = "The quick brown fox jumps over the lazy dog, and the dog does not even look up. "
const LINE2 = "Nobody has asked the dog." + " " + !"A tab:\t|"
const BOTH = LINE1 + LINE2
const TWICE = BOTH + BOTH

print TWICE
print BOTH + "!"
print len( BOTH ); len( TWICE ); len( LINE1 )
print mid( TWICE, len( BOTH ) + 1, 9 ); ( LINE1 + LINE2 ) = BOTH
