' zqc: -lang deprecated -exx
' RESUME NEXT goes on behind a declaration whose value has failed: the variable is there, and empty. A WITH has
' nothing to do then.
type Score
    as string player
    as integer points
end type
sub work()
    on error goto failed
    dim texts(5) as string, numbers(5) as integer, scores(2) as Score, nowhere as Score ptr, k as integer = 9
    for turn as integer = 1 to 2
        select case texts(k)
        case else: print "no case may run"
        end select
        dim text as string = "x" & texts(k)
        text &= "!"
        dim as integer number = numbers(k), other = numbers(1) + 1
        dim own as Score = scores(k)
        own.player &= "nobody"
        dim list(1 to 2) as string = { texts(k), "a" }
        list(2) &= "b"
        print text; number; other; " "; own.player; own.points; " "; list(2)
        nowhere->points = 5
        with scores(k)
            .points = 5: print "there is no object"
        end with
    next
    print "end"
    exit sub
failed:
    print err;
    resume next
end sub
work()
