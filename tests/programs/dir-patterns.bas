' targets: linux-x86_64 linux-x86 linux-aarch64 linux-arm
' In DIR's patterns, ? is one letter in UTF-8, or one byte of an old name that is none.
const FOLDER = "zq-patterns"
mkdir FOLDER : chdir FOLDER
dim as string files(1 to 4) = {"Bildx.txt", "Bildä.txt", "Bild€.txt", "Bild" & chr(&he4) & ".txt"}
for i as long = 1 to 4 : open files(i) for output as #1 : close #1 : next

dim as string patterns(1 to 7) = {"Bild?.txt", "?????.t?t", "*?.txt", "B*d?.*", "Bild??.txt", "*??????.txt", "Bildä*"}
for i as long = 1 to 7
  dim as long count
  dim as string found = dir(patterns(i))
  while len(found) : count += 1 : found = dir() : wend
  print count;
next
print
for i as long = 1 to 4 : kill files(i) : next
chdir ".." : rmdir FOLDER
