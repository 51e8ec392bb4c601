# A dynamic library and its program share variables of all three kinds, and procedures by their addresses.
. "$ROOT/tests/driver/expect.bash"

cat >counts.bas <<'END'
extern counter as integer
dim counter as integer = 5
common shared total as integer
dim shared hidden as integer
extern table(0 to 2) as double
dim table(0 to 2) as double = {1.5, 2.5, 3.5}
extern fromprogram as integer
function bump() as integer export
    counter += 1
    total += 10
    hidden += 100
    table(1) += 1
    return counter + total + hidden + table(1) + fromprogram
end function
function addressofbump() as any ptr export
    return @bump
end function
function callback(byval f as function() as integer) as integer export
    return f()
end function
function power(byval exponent as double) as double export
    dim as long cells(0 to 199)  ' LLVM calls C's memset for these, and its exp2
    return 2 ^ exponent + cells(5)
end function
END
cat >main.bas <<'END'
extern counter as integer
common shared total as integer
extern table(0 to 2) as double
extern fromprogram as integer
dim fromprogram as integer = 1000
declare function bump() as integer
declare function addressofbump() as any ptr
declare function callback(byval f as function() as integer) as integer
declare function power(byval exponent as double) as double
print bump(); counter; total; table(1)
counter = 50
print bump(); counter; total; table(1)
print callback(@bump); power(3)
print addressofbump() = @bump
END
share() {
    expect 0 "" -target "$linux" -gen "$generator" -O 1 -dll ../counts.bas -x libcounts.so
    expect 0 "" -target "$linux" -gen "$generator" -p . -l counts ../main.bas -x main
    output=$(LD_LIBRARY_PATH=. launch main)
    [[ "$output" == " 1120 6 10 3.5
 1276 51 20 4.5
 1388 8
"* ]] || fail "$output"
    # On 32 bits, without gcc, a library's procedure lies where the program jumps to it.
    [[ ("$bits" = 32 && "$generator" != gcc) || "$output" == *-1 ]] || fail "two addresses of one procedure"
}
with_each_generator share
