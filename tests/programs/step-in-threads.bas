' Each thread draws a picture of its own: STEP counts from its own last point.
sub drawdot(unused as any ptr)
	dim picture as any ptr = imagecreate(64, 64, 0, 8)
	pset picture, (40, 40), 1
	imagedestroy picture
end sub

dim picture as any ptr = imagecreate(64, 64, 0, 8)
pset picture, (5, 5), 1
threadwait threadcreate(@drawdot)
pset picture, step(1, 1), 1
print point(6, 6, picture); point(41, 41, picture)
imagedestroy picture
