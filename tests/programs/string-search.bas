' INSTR, INSTRREV and TRIM find the only other character wherever it stands in texts of all lengths.
dim as string other = chr(200)
dim as wstring * 2 wideother = wchr(&h178)      ' its last byte is that of x
dim as integer wrong
for n as integer = 1 to 150
    for at as integer = 1 to n
        dim as string text = string(n, "x")
        dim as wstring * 151 wide = text
        text[at - 1] = 200
        wide[at - 1] = &h178
        wrong -= instr(text, any "ab" + other) <> at or instrrev(text, any "ab" + other) <> at
        wrong -= instr(wide, any "ab" + wideother) <> at or instrrev(wide, any "ab" + wideother) <> at
        wrong -= instrrev(text, other) <> at or instrrev(wide, wideother) <> at
        wrong -= instrrev(text, other + "x") <> iif(at < n, at, 0) or instrrev(text, other, at - 1) <> 0
        wrong -= len(ltrim(text, any "xy")) <> n + 1 - at or len(rtrim(text, any "xy")) <> at
        wrong -= len(ltrim(wide, any "xy")) <> n + 1 - at or len(trim(wide, any "xy")) <> 1
    next
next
print wrong
