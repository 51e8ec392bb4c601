' zqc: -lang qb
' RESTORE reaches the first DATA after its label, past other labels and from a procedure in front.
sub fromprocedure
    restore 110 : read a% : restore 110 : read b% : print a%; b%
end sub
10 restore 100 : read a% : read b% : print a%; b%
20 restore 120 : read a% : print a%
30 restore : read a$ : print a$
35 fromprocedure
40 end
90 data "first"
100 rem
110 data 42
120 data 43
