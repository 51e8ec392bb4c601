' targets: linux-x86_64 win64
' Assembly keeps what it names alive, although the C compiler sees no other use.
dim shared as integer count = 5
private sub onlyasm cdecl ()
    count += 10
end sub
private function five naked cdecl () as integer
    asm
        mov rax, 5
        ret
    end asm
end function
sub caller()
    asm
        sub rsp, 64
        call onlyasm
        add rsp, 64
    end asm
end sub
caller()
print count; five()
