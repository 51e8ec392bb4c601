' The area of the Mandelbrot set, point by point
const SIZE = 1000, DEPTH = 800
dim as integer inside
for row as integer = 0 to SIZE - 1
    for column as integer = 0 to SIZE - 1
        dim as double cx = column * 2.5 / SIZE - 2, cy = row * 2.5 / SIZE - 1.25
        dim as double x = 0, y = 0
        dim as integer n = 0
        while n < DEPTH andalso x * x + y * y < 4
            dim as double t = x * x - y * y + cx
            y = 2 * x * y + cy
            x = t
            n += 1
        wend
        if n = DEPTH then inside += 1
    next
next
print inside
