' zqc: -lang qb
' targets: linux-x86_64 linux-x86 linux-aarch64 linux-arm js-asmjs
FOR I = 1 TO 3
  READ A$: PRINT A$; "|";
  IF A$ = "Müller" THEN PRINT "found ";
NEXT
DATA Müller, "Иван", it's 5 €
CONST TITLE$ = "Größe"
PRINT : PRINT TITLE$
