' zqc: -lang qb
' Old programs size their arrays for packed pixels, and keep shapes in them.
SCREEN 9
LINE (0, 0)-(15, 15), 5, B
PSET (3, 3), 14
DIM a%(1 TO 66)
GET (0, 0)-(15, 15), a%
PUT (100, 100), a%, PSET
PUT (1, 1), a%
b% = POINT(103, 103): c% = POINT(115, 100): d% = POINT(3, 3): e% = POINT(4, 4)
PAINT (110, 110), CHR$(170) + CHR$(85) + CHR$(0) + CHR$(0), 5
f% = POINT(104, 104): g% = POINT(105, 104)
DRAW "C3 BM200,50 R5"
h% = POINT(203, 50)
COLOR 14, 1: PRINT "A";
l& = POINT(0, 0): PALETTE GET 0, m&: n& = POINT(3, 2)
PALETTE
DIM pal%(16): pal%(16) = 99
PALETTE GET USING pal%(0): pal%(1) = 36: pal%(2) = -1: PALETTE USING pal%(0)
pal%(1) = 0: PALETTE GET USING pal%(0)
SCREEN 13
DIM p%(1000)
PSET (7, 7), 77
GET (0, 0)-(7, 7), p%
CIRCLE (100, 100), 60, 9
i% = POINT(100, 50)
BSAVE "zq-qb.raw", @p%(0), 80: DIM z%(1000): BLOAD "zq-qb.raw", @z%(0): KILL "zq-qb.raw"
PUT (20, 20), z%, PSET: loaded% = POINT(27, 27)
DIM filled AS ANY __PTR: filled = __IMAGECREATE(4, 4, 9): PUT (30, 30), filled, PSET: made% = POINT(33, 33)
__IMAGEDESTROY filled
SCREEN 7, , 0, 0
PSET (1, 1), 6
SCREEN 7, , 1, 0
j% = POINT(1, 1)
SCREEN 7, , 0
k% = POINT(1, 1)
SCREEN 7
l% = POINT(1, 1)
SCREEN 9
' A sprite that a program keeps as the old displays stored it: 10 by 2 pixels, four planes a row.
DIM s&(4): FOR x% = 0 TO 4: READ s&(x%): NEXT
DATA 131082, 4194336, 6291520, 128, -2147450752
PUT (0, 0), s&, PSET: s% = POINT(1, 0): t% = POINT(2, 0): u% = POINT(0, 1): v% = POINT(8, 1)
DIM g&(4): GET (0, 0)-(9, 1), g&
FOR x% = 0 TO 4: w% = w% - (s&(x%) = g&(x%)): NEXT
SCREEN 1
COLOR 4, 0: PRINT CHR$(219); CHR$(29); "x";
PALETTE GET 0, o&: PALETTE GET 1, p&: q% = SCREEN(1, 1): r% = POS(0)
SCREEN 0
PRINT s%; t%; u%; v%; w%
PRINT l&; m&; n&; o&; p&; q%; r%
PRINT b%; c%; d%; e%; f%; g%; h%; i%
PRINT pal%(1); pal%(2); pal%(7); pal%(16)
PRINT j%; k%; l%; STICK(0); STRIG(1)
PRINT p%(0) AND 65535; HEX$(p%(0)); loaded%; made%
