' zqc: -lang qb
' RESTORE reaches the first DATA after its label, even when other labels stand between them.
10 restore 100 : read a% : read b% : print a%; b%
20 restore 120 : read a% : print a%
30 restore : read a$ : print a$
40 end
90 data "first"
100 rem
110 data 42
120 data 43
