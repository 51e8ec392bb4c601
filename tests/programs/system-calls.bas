' browser: there are no other programs
' args: one "two words"
' Arguments, folders, DIR, other programs, pipes, environment.
dim a as long, s as string
print command(2); "|"; command(3); "|"; command
open "o", #1, "zq-dir.tmp" : print #1, "x" : close
print dir("zq-d*.tmp", 33, @a); a; "["; dir(); "]["; dir("zq-dir.tmp", 16); "]"
kill "zq-dir.tmp"
open "zq-1.tmp" for output as #1 : open "zq-[1].tmp" for output as #2 : close
print dir("zq-[1].tmp"); "["; dir(); "]"; len(dir("zq-?.*p")); "["; dir(); "]"
dim b as longint
s = dir("zq-*1*.tmp", 33, b) : print b; : b = 0 : s = dir(b) : print b
kill "zq-1.tmp" : kill "zq-[1].tmp"
print mkdir("zq-folder"); mkdir("zq-folder") <> 0
chdir "zq-folder" : print right(curdir, 9) : chdir ".."
print rmdir("zq-folder"); rmdir("zq-folder") <> 0
print shell("exit 5"); exec("no-such-program", ""); err
err = 0 : wait 1, 1 : print err
open pipe "echo piped" for input as #1 : line input #1, s : close : print s
print setenviron("ZQ_TEST=a=b"); environ("ZQ_TEST")
