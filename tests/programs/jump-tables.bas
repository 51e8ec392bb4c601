' SELECT CASE AS CONST with a gap, and ON GOTO outside its range
sub pick(byval n as uinteger)
    select case as const n
    case 10: print "ten"
    case 12, 13: print "twelve"
    case else: print "other"
    end select
end sub
for i as uinteger = 9 to 14
    pick(i)
next
dim as integer n
dim as integer tries(1 to 4) = { 0, 1, 3, 99 }
for i as integer = 1 to 4
    n = tries(i)
    on n goto first, second, third
    print "none"
    goto done
    first: print "first" : goto done
    second: print "second" : goto done
    third: print "third"
    done:
next
