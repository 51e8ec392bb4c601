' A program without a text screen: what has stopped it stands below the picture.
' zqc: -s gui -exx
dim as integer cells(1 to 3), n = 4
screen 12
sleep 50
cells(n) = 1
