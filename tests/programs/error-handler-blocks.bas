' zqc: -lang deprecated -ex
' Blocks of an error handler leave alone what the block holds that RESUME goes back to.
dim as integer sum
on error goto handler
for i as integer = 1 to 3
    dim as integer small = i, large(0 to 999)
    large(500) = i * 10
    error 5
    print i; small; large(500)
next
print sum
end
handler:
for j as integer = 70 to 71
    dim as integer tiny = 7, huge(0 to 999)
    huge(500) = 77
    sum += tiny + huge(500) + j
next
resume next
