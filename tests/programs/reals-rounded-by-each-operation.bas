' No processor's way to multiply and add in one step shows in the result.
' zqc: -O 2
function difference(x as double, y as double) as double
    return x * x - y * y
end function
function sum(x as single, y as single) as single
    return x * x + y * -y
end function
print difference(0.1, 0.1); sum(0.1, 0.1)
