' targets: linux-x86_64
' A loop over all records asks the system for many at once, also where its variable is shorter than a record.
extern "C"
  declare function lseek64(file as long, place as longint, origin as long) as longint
  declare function readbytes alias "read" (file as long, target as any ptr, size as uinteger) as integer
end extern
dim shared as long asked
function pread64 cdecl alias "pread64" (file as long, target as any ptr, size as uinteger, place as longint) as integer
  asked += 1
  lseek64(file, place, 0)
  return readbytes(file, target, size)
end function

const PLACE = "zq-read-ahead.tmp", COUNT = 2000
dim as long number, sum
open PLACE for random as #1 len = 32
for i as long = 1 to COUNT : put #1, i, i : next
for i as long = 1 to COUNT : get #1, i, number : sum += number : next
seek #1, 1
for i as long = 1 to COUNT : get #1, , number : sum += number : next
print sum; asked < 50
close : kill PLACE
