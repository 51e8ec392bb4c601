' An invoice as one wrote it in the eighties: line numbers, DATA, GOSUB and PRINT USING.
'$lang: "qb"
10 DEFINT A-Z
20 DIM PRICE AS DOUBLE, TOTAL AS DOUBLE, VAT AS DOUBLE
30 CONST RATE = 19
40 READ COUNT
50 DIM ITEM$(COUNT), PIECES(COUNT), EACH#(COUNT)
60 FOR I = 1 TO COUNT
70   READ ITEM$(I), PIECES(I), EACH#(I)
80 NEXT I
90 GOSUB 500
100 FOR I = 1 TO COUNT
110   GOSUB 300
120 NEXT I
130 GOSUB 600
140 PRINT "Which discounts would apply?"
150 FOR SUM = 100 TO 700 STEP 200
160   GRADE = 1 - (SUM >= 250) - (SUM >= 500)
170   ON GRADE GOSUB 700, 710, 720
180   PRINT USING "  ##### -> \       \ ##%"; SUM; GRADE$; OFF
190 NEXT SUM
200 END

300 REM ---- a line of the invoice
310 PRICE = PIECES(I) * EACH#(I)
320 TOTAL = TOTAL + PRICE
330 PRINT USING "###  \                \ ####.##  ##,###.##"; PIECES(I); ITEM$(I); EACH#(I); PRICE
340 RETURN

500 REM ---- the head
510 PRINT "Qty  Item                  Each      Price"
520 PRINT STRING$(42, "-")
530 RETURN

600 REM ---- the foot
610 VAT = TOTAL * RATE / 100
620 PRINT STRING$(42, "-")
630 PRINT USING "Net                          $$######,.##"; TOTAL
640 PRINT USING "VAT ##%                      $$######,.##"; RATE; VAT
650 PRINT USING "Total                        **$#####,.##"; TOTAL + VAT
660 PRINT
670 RETURN

700 GRADE$ = "none": OFF = 0: RETURN
710 GRADE$ = "regular": OFF = 3: RETURN
720 GRADE$ = "merchant": OFF = 8: RETURN

900 DATA 4
910 DATA "Ribbon, black", 12, 3.45
920 DATA "Fanfold paper", 3, 24.90
930 DATA "Disks 5 1/4 in.", 50, .89
940 DATA "Daisy wheel", 1, 1149
