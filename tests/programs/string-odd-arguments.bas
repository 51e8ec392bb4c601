' Places outside of the text, negative lengths and empty patterns, the same for narrow and wide texts.
#macro check(texttype)
scope
  dim as texttype s = "hello", e, t = "xyaxyxy"
  print "["; left(s, -1); "]["; left(s, 99); "]["; right(s, -5); "]["; right(e, 3); "]["; mid(s, 0); "]["; mid(s, -3, 2);
  print "]["; mid(s, 2, -7); "]["; mid(s, 5, 99); "]["; mid(s, 6); "]"
  print instr(s, ""); instr(0, s, "h"); instr(99, s, "h"); instr(5, s, "o"); instr(6, s, "o"); instr(e, "x"); instr(s, any "ol")
  print instrrev(s, "l"); instrrev(s, "l", 3); instrrev(s, "l", 0); instrrev(s, "l", 99); instrrev(s, ""); instrrev(s, any "he")
  print "["; trim(t, "xy"); "]["; rtrim(t, "xy"); "]["; ltrim(t, "xy"); "]["; trim(t, any "xy"); "]["; rtrim(t, any "xy");
  print "]["; ltrim(t, any "xy"); "]["; trim(s, ""); "]["; trim(e); "]"
  mid(s, 0, 2) = "XX" : mid(s, 9) = "XX" : mid(s, 4) = "123456" : mid(s, 1, 0) = "X" : mid(e, 1) = "X"
  print s; "["; e; "]";
  lset s = "ab" : print "["; s; "]"; : rset s = "ab" : print "["; s; "]"; : rset s = "abcdefgh" : print "["; s; "]"
  swap s, t : print s; t
end scope
#endmacro
type narrow as string
check(narrow)
check(wstring * 20)
