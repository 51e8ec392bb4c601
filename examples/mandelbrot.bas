' The Mandelbrot set in letters: the darker, the longer a point stays near zero.
const shades = " .:-=+*#%@"
const columns = 72, rows = 28, steps = 30

for row as integer = 0 to rows - 1
    dim as string text = ""
    for column as integer = 0 to columns - 1
        dim as double cx = -2.1 + 3.0 * column / columns
        dim as double cy = -1.2 + 2.4 * row / rows
        dim as double x = 0, y = 0
        dim as integer n = 0
        while n < steps andalso x * x + y * y < 4
            dim as double t = x * x - y * y + cx
            y = 2 * x * y + cy
            x = t
            n += 1
        wend
        text += mid(shades, 1 + n * (len(shades) - 1) \ steps, 1)
    next
    print rtrim(text)
next
