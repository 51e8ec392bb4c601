' zqc: -lang qb -ex
' A procedure reaches no label of the main program, by whatever statement.
top: a = a + 1
SUB s
    GOTO top ' error 104: Branching to other functions or to module-level, to label: TOP
    GOSUB top ' error 104: Branching to other functions or to module-level, to label: TOP
    ON a GOSUB top ' error 104: Branching to other functions or to module-level, to label: TOP
    ON ERROR GOTO top ' error 104: Branching to other functions or to module-level, to label: TOP
    RETURN top ' error 104: Branching to other functions or to module-level, to label: TOP
    RESTORE top
    GOSUB own
    RETURN
own: RETURN
END SUB
DATA 1
