' One procedure under two declarations, the other one first
declare function byaddress alias "measure" (byval p as any ptr, byval n as long) as long
dim as long numbers(0 to 2) = {5, 6, 7}
print byaddress(@numbers(0), 2)
function measure alias "measure" (byref first as long, byval n as long) as integer
    return (@first)[n]
end function
print byaddress(@numbers(0), 1); measure(numbers(0), 0)
dim p as function(byref first as long, byval n as long) as integer = @measure
print p(numbers(0), 2)
