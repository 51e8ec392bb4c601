' targets: linux-x86_64
' OPEN's lock outlives a program that has left a child in the background, but not CLOSE, whatever is being started.
extern "C"
  declare function fork() as long
  declare function wait_ alias "wait"(status as long ptr) as long
end extern
const PLACE = "zq-locks-processes.tmp"
open PLACE for output lock write as #1
if fork() = 0 then end
wait_(0)
print open(PLACE for output lock write as #2) <> 0;
close #1
print open(PLACE for output lock write as #2)
close

dim as long refused
for i as long = 1 to 20
  open PLACE for output lock write as #1
  open pipe "true" for input as #2
  close #1
  refused += open(PLACE for output lock write as #1) <> 0
  close
next
print refused

dim shared as long ended
sub start(unused as any ptr)
  do : shell "true" : loop until ended
end sub
dim as any ptr starter = threadcreate(@start)
for i as long = 1 to 3000
  refused += open(PLACE for output lock write as #1) <> 0
  close #1
next
ended = 1
threadwait starter
print refused
kill PLACE
