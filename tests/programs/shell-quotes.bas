' targets: win64 win32
' Quotes around the command's parts reach them.
dim text as string
mkdir "my tools"
open "my tools\say it.bat" for output as #1
print #1, "@echo [%~1][%~2]"
close #1
print shell("""my tools\say it.bat"" ""a b"" c")
open pipe """my tools\say it.bat"" ""a b"" c" for input as #1
line input #1, text
print text
close #1
kill "my tools\say it.bat" : rmdir "my tools"
