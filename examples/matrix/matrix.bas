#include "matrix.bi"

constructor Matrix(height as integer, breadth as integer)
    this.height = height
    this.breadth = breadth
    cells = new double[height * breadth]
end constructor

constructor Matrix(byref other as const Matrix)
    constructor(other.height, other.breadth)
    for i as integer = 0 to height * breadth - 1
        cells[i] = other.cells[i]
    next
end constructor

destructor Matrix()
    delete[] cells
end destructor

operator Matrix.let(byref other as const Matrix)
    if @other = @this then exit operator
    this.destructor()
    this.constructor(other)
end operator

property Matrix.rows() as integer
    return height
end property

property Matrix.columns() as integer
    return breadth
end property

function Matrix.at(row as integer, column as integer) byref as double
    return cells[row * breadth + column]
end function

sub Matrix.show(layout as string)
    for row as integer = 0 to height - 1
        for column as integer = 0 to breadth - 1
            print using layout; at(row, column);
        next
        print
    next
end sub

operator *(byref a as const Matrix, byref b as const Matrix) as Matrix
    dim as Matrix product = Matrix(a.rows, b.columns)
    for row as integer = 0 to a.rows - 1
        for column as integer = 0 to b.columns - 1
            for i as integer = 0 to a.columns - 1
                product.at(row, column) += a.at(row, i) * b.at(i, column)
            next
        next
    next
    return product
end operator

operator -(byref a as const Matrix, byref b as const Matrix) as Matrix
    dim as Matrix difference = a
    for row as integer = 0 to a.rows - 1
        for column as integer = 0 to a.columns - 1
            difference.at(row, column) -= b.at(row, column)
        next
    next
    return difference
end operator
