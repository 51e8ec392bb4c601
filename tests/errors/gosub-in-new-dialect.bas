' RETURN belongs to the GOSUB that was refused.
dim as integer n
gosub add ' error 146: Only valid in -lang zqlite or qb, found 'gosub'
print n
end
add:
n += 1
return
