' Matrices, and equations with them
#pragma once
#inclib "matrix"

type Matrix
    declare constructor(height as integer, breadth as integer)
    declare constructor(byref other as const Matrix)
    declare destructor()
    declare operator let(byref other as const Matrix)
    declare const property rows() as integer
    declare const property columns() as integer
    declare const function at(row as integer, column as integer) byref as double
    declare const sub show(layout as string)
private:
    as integer height, breadth
    as double ptr cells
end type

declare operator *(byref a as const Matrix, byref b as const Matrix) as Matrix
declare operator -(byref a as const Matrix, byref b as const Matrix) as Matrix

' The x of a * x = b; false when there is none, or more than one.
declare function solve(byval a as Matrix, byval b as Matrix, byref x as Matrix) as boolean
