# ON ERROR GOTO 0 in the classic dialect: in an error handler it ends the program with the error, elsewhere it switches
# handlers off.
. "$ROOT/tests/driver/expect.bash"

# prints EXIT-CODE WORDS: the program on standard input
prints() {
    cat >old.bas
    expect 0 '' -w none -lang qb -ex old.bas
    local words code
    words=$(timeout 20 ./old 2>/dev/null | xargs; exit "${PIPESTATUS[0]}")
    code=$?
    [ "$code${words:+ $words}" = "$*" ] || fail "ended with $code and printed: $words
expected: $*
$(<old.bas)"
}

# GOTO goes back into the program, as RESUME does elsewhere: the error is dealt with.
prints 0 on 7 <<'END'
10 ON ERROR GOTO 100
20 ERROR 5
50 GOTO 200
100 N = 7: GOTO 200
200 ON ERROR GOTO 0
210 PRINT "on"; N
END
prints 0 3 end <<'END'
10 ON ERROR GOTO 800
20 READ A: S = S + A: GOTO 20
30 ON ERROR GOTO 0
40 PRINT S; "end": END
800 IF ERR = 41 THEN 30
810 ON ERROR GOTO 0
900 DATA 1, 2
END
prints 0 on <<'END'
10 ON ERROR GOTO 900
20 IF N = 0 THEN ERROR 5
30 ON 2 GOTO 100, 200
100 PRINT "not reached"
200 ON ERROR GOTO 0
210 PRINT "on": END
900 GOTO 200
END
prints 5 again 5 <<'END'
10 ON ERROR GOTO 900
20 T = T + 1
30 IF T < 3 THEN ERROR 4 + T
40 END
900 PRINT "again"; ERR
910 ON ERROR GOTO 0
920 GOTO 20
END
# The jump from outside stands further down.
prints 0 on 7 <<'END'
10 ON ERROR GOTO 100
20 ERROR 5
50 GOTO 300
100 N = 7: GOTO 200
200 ON ERROR GOTO 0
210 PRINT "on"; N
220 END
300 IF X = 1 THEN 200
END

# The RESUME that follows is meant for other errors.
prints 5 resumed <<'END'
10 ON ERROR GOTO 900
20 ERROR 20
30 PRINT "resumed"
40 ERROR 5
50 PRINT "not reached": END
900 IF ERR <> 20 THEN ON ERROR GOTO 0
910 RESUME NEXT
END
prints 5 resumed <<'END'
10 ON ERROR GOTO 900
20 ERROR 20
30 PRINT "resumed"
40 ERROR 5
50 PRINT "not reached": END
900 IF ERR = 20 THEN 920
910 ON ERROR GOTO 0
920 RESUME NEXT
END
prints 5 twenty resumed <<'END'
ON ERROR GOTO h
ERROR 20
PRINT "resumed"
ERROR 5
PRINT "not reached": END
h: SELECT CASE ERR
CASE 20: PRINT "twenty"
CASE ELSE: ON ERROR GOTO 0
END SELECT
RESUME NEXT
END

# Two handlers with one end, and what belongs to the program behind them
prints 7 resumed fatal 7 <<'END'
10 ON ERROR GOTO 800
20 ERROR 5
30 ON ERROR GOTO 900
40 ERROR 6
50 GOSUB 990
60 ERROR 7
800 IF ERR = 5 THEN RESUME NEXT
810 GOTO 950
900 IF ERR = 6 THEN RESUME NEXT
910 GOTO 950
950 PRINT "fatal"; ERR
960 ON ERROR GOTO 0
970 PRINT "not reached"
990 PRINT "resumed"
995 RETURN
END

# It waits for a RESUME of its own, behind a subroutine, too.
prints 8 log 7 resumed log 8 fatal <<'END'
ON ERROR GOTO h
ERROR 7
PRINT "resumed"
ON ERROR GOTO h
ERROR 8
PRINT "not reached": END
h: ON ERROR GOTO 0
GOSUB lg
IF ERR = 7 THEN RESUME NEXT
PRINT "fatal": END
lg: PRINT "log"; ERR: RETURN
END

# In procedures
prints 3 on 2 h 3 <<'END'
DECLARE SUB work (n!)
work 2
work 3
PRINT "not reached"
SUB work (n)
  ON ERROR GOTO h
  ERROR n
  PRINT "on"; n
  EXIT SUB
h: ON ERROR GOTO 0
  IF ERR = 2 THEN RESUME NEXT
  PRINT "h"; ERR
  EXIT SUB
END SUB
END
