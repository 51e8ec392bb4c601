' NAME and NAME() tell how it went, as KILL does. A name may be a pointer to its text.
const old = "zq-name.tmp", renamed = "zq-renamed.tmp"
open old for output as #1 : close #1
name "no-such-file" as "x" : print err
name old as renamed : print err
dim pointer_ as zstring ptr = @renamed
print name(old, renamed); name(pointer_, old)
kill old : print err
