' Gauss's elimination, with the largest number of a column as its pivot
#include "matrix.bi"

private function pivotrow(byref a as const Matrix, column as integer) as integer
    dim as integer best = column
    for row as integer = column + 1 to a.rows - 1
        if abs(a.at(row, column)) > abs(a.at(best, column)) then best = row
    next
    return best
end function

private sub swaprows(byref m as Matrix, first as integer, second as integer)
    for column as integer = 0 to m.columns - 1
        swap m.at(first, column), m.at(second, column)
    next
end sub

' row -= factor * other
private sub subtract(byref m as Matrix, row as integer, factor as double, other as integer)
    for column as integer = 0 to m.columns - 1
        m.at(row, column) -= factor * m.at(other, column)
    next
end sub

function solve(byval a as Matrix, byval b as Matrix, byref x as Matrix) as boolean
    for column as integer = 0 to a.columns - 1
        dim as integer pivot = pivotrow(a, column)
        if abs(a.at(pivot, column)) < 1e-12 then return false
        swaprows(a, column, pivot)
        swaprows(b, column, pivot)
        for row as integer = 0 to a.rows - 1
            if row = column then continue for
            dim as double factor = a.at(row, column) / a.at(column, column)
            subtract(a, row, factor, column)
            subtract(b, row, factor, column)
        next
    next
    for row as integer = 0 to b.rows - 1
        for column as integer = 0 to b.columns - 1
            b.at(row, column) /= a.at(row, row)
        next
    next
    x = b
    return true
end function
