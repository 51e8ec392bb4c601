' Fields of PRINT USING: signs, commas, stars, dollars, exponents, texts; halves round up.
print using "##.##"; 1.5; -0.5; 0.125
print using "#.##"; -0.5; 9.999
print using "###,###.##"; 1234.5
print using "**###.#"; 12.34
print using "$$###.##"; -456.78
print using "##.##^^^^"; 234.56
print using "+## ##-"; 5; -5
print using "\  \|!|& is _#"; "abcdef"; "xyz"; "all"
print using "##-##-####"; 12; 31; 1999
print using "no field"; 1
print using "none "; 1;
print using "&"; "either"

' One within another
function told(n as integer) as integer
  print using "[##]"; n;
  return n
end function
print using "<## ## ##>"; 1; told(2); 3
