' zqc: -lang zqlite
' The object that a function returns to WITH lives until END WITH, also where blocks have no variables of their own.
type pair
  s as string
  t as string
end type
function made(x as string) as pair
  dim p as pair
  p.s = x + "1": p.t = x + "2"
  function = p
end function
dim i as integer
for i = 1 to 2
  with made("a" + "b")
    with made(.t)
      print .s; " "; .t
      if i = 2 then exit for
    end with
    print .s; " "; .t
  end with
next
