' zqc: -lang qb
' A STRING * n holds bytes of all kinds. The zeros that fill it up are no text, but belong to its last number.
DECLARE SUB inspect (s AS STRING)
DIM header AS STRING * 54, copied AS STRING * 54, t AS STRING, n AS STRING * 4
header = "BM" + MKL$(1000) + STRING$(12, 0) + MKL$(320) + MKL$(200)
PRINT CVL(MID$(header, 19, 4)); CVL(MID$(header, 23, 4)); INSTR(header, MKL$(320)); LEN(LEFT$(header, 54)); LEN(header)
t = header: PRINT CVL(MID$(t, 19, 4));
t = "<" + header + ">": PRINT CVL(MID$(t, 20, 4)); LEN(t);
copied = header: PRINT CVL(MID$(copied, 19, 4)); copied = header; copied = "BM"
CALL inspect(header)
n = MKL$(65538): PRINT CVL(n); CVD(MKD$(2)); CVL("")
copied = MKL$(65538): copied = copied + "c": PRINT CVL(copied)
n = "ab": PRINT "["; n; "]"; LEN(RTRIM$(n)); n = "ab"

' SWAP, too, where the room differs
DIM short AS STRING * 5, items(3) AS STRING * 7
short = "a" + CHR$(0) + "b": items(2) = "1" + CHR$(0) + "345" + CHR$(0) + "7"
SWAP short, items(2): CALL bytes(short): CALL bytes(items(2))
t = "2": SWAP t, items(VAL(t)): CALL bytes(t): CALL bytes(items(2))
SWAP items(VAL(items(2))), short: CALL bytes(items(2)): CALL bytes(short)

SUB inspect (s AS STRING)
  PRINT CVL(MID$(s, 19, 4));
END SUB

SUB bytes (s AS STRING)
  FOR i = 1 TO LEN(s): PRINT ASC(MID$(s, i, 1)); : NEXT: PRINT
END SUB
