' NAME and NAME() tell how it went, as KILL does.
const old = "zq-name.tmp", renamed = "zq-renamed.tmp"
open old for output as #1 : close #1
name "no-such-file" as "x" : print err
name old as renamed : print err
print name(old, renamed); name(renamed, old)
kill old : print err
