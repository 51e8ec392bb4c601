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

' Ranges and gaps, up to the ends of each type
#macro choose(number, first, last)
    scope
        dim as number values(...) = { first, first + 1, first + 4, 5, last - 4, last - 1, last }
        for i as integer = 0 to ubound(values)
            select case as const values(i)
            case first : print "first ";
            case first + 2 to first + 4, first + 6 : print "low ";
            case else : print "- ";
            end select
            select case as const values(i)
            case last : print "last ";
            case last - 6, last - 4 to last - 2 : print "high ";
            case else : print "- ";
            end select
        next
        print
    end scope
#endmacro
choose(byte, -128, 127)
choose(ushort, 0, 65535)
choose(long, -2147483648, 2147483647)
choose(longint, -9223372036854775807ll, 9223372036854775807ll)
choose(ulongint, 0, 18446744073709551615ull)
for i as integer = -2 to 3
    select case as const i
    case -1 to 1 : print "around 0 ";
    case else : print "- ";
    end select
next
print
