' targets: linux-x86_64
' C libraries have threads that call the program back, which may have started none itself.
extern "C"
  declare function pthread_create(thread as uinteger ptr, attributes as any ptr, start as any ptr, argument as any ptr) as long
  declare function pthread_join(thread as uinteger, result as any ptr) as long
end extern
const PLACE = "zq-callbacks.tmp", COUNT = 20000

function called cdecl (unused as any ptr) as any ptr
  for i as long = 1 to COUNT : print #1, "line" : next
  return 0
end function

dim as uinteger threads(1 to 4)
open PLACE for output as #1
for i as long = 1 to 4 : pthread_create(@threads(i), 0, @called, 0) : next
for i as long = 1 to 4 : pthread_join(threads(i), 0) : next
print lof(1) = 4 * COUNT * len(!"line\n")
close : kill PLACE
