' zqc: -e
' exit: 20
' stderr: Aborting due to runtime error 20 (file not found) at line 5
' A failing NAME must not end the program with success.
name "no-such" as "x"
