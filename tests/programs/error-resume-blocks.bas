' zqc: -lang deprecated -ex
' RESUME goes back to blocks that an error has left: what lives there stays until then, and is destroyed once.
sub work(path as string, goeson as integer)
    on error goto failed
    for i as integer = 1 to 3
        dim as string text = "text" & i, list()
        redim list(1 to i)
        list(i) = text & "!"
        open path & i for input as #1
        print text; " "; list(i); " ";
    next
    dim as string late = "late"
    print late
    exit sub
failed:
    if goeson then resume next
    late &= "jumped over"
    print late; err
end sub
for i as integer = 1 to 3
    work("no/such/file", i and 1)
next
