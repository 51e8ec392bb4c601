' zqc: -lang qb
' The classic dialect packs all records, and files hold them so.
TYPE Person
    nm AS STRING * 10
    size AS SINGLE
    weight AS DOUBLE
    id AS LONG
END TYPE

DIM r AS Person, all(1 TO 3) AS Person, i AS INTEGER
DATA "Ann", 1.5, 62.25, 3

READ r.nm, r.size, r.weight, r.id
OPEN "people.dat" FOR RANDOM AS #1 LEN = LEN(r)
FOR i = 1 TO 3
    all(i) = r: all(i).size = i / 4: all(i).weight = i * r.weight
    PUT #1, i, all(i)
NEXT
GET #1, 2, r
PRINT RTRIM$(r.nm); r.size; r.weight; r.id
CLOSE
KILL "people.dat"

OPEN "people.txt" FOR OUTPUT AS #1
PRINT #1, 7.25; ","; 8.125; ","; 9
CLOSE
OPEN "people.txt" FOR INPUT AS #1
INPUT #1, all(1).size, all(1).weight, all(1).id
CLOSE
KILL "people.txt"
PRINT USING "#.## ##.### #"; all(1).size; all(1).weight; all(1).id
SWAP all(1), all(3)
SWAP all(1).weight, all(2).weight
PRINT all(1).weight; all(2).weight; all(3).weight
