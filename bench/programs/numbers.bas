' Numbers as text and back
dim as integer sum
dim as double total
for i as integer = 1 to 2000000
    dim as string text = str(i * 7919)
    sum += vallng(text) mod 10 + len(text)
    text = str(i / 8)
    total += val(text)
next
print sum; total
