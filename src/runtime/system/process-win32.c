// Other programs, on Windows.
#include <windows.h>
#include <stdio.h>
#include <stdlib.h>
#include "system/system.h"

// Puts a program or the shell and its arguments into one command line, starts it and waits until
// it ends. The result is the exit code, or ZQ_NOT_STARTED or ZQ_CODE_UNKNOWN when there is none to
// be had.
static int64_t runline(char *line)
{
    STARTUPINFOA start = { .cb = sizeof start };
    PROCESS_INFORMATION info;
    DWORD code;
    if( !CreateProcessA( NULL, line, NULL, NULL, TRUE, 0, NULL, NULL, &start, &info ) ) {
        return ZQ_NOT_STARTED;
    }
    WaitForSingleObject( info.hProcess, INFINITE );
    int known = GetExitCodeProcess( info.hProcess, &code );
    CloseHandle( info.hThread );
    CloseHandle( info.hProcess );
    // The cast keeps the sign: exit code 0xFFFFFFFF comes out as -1, not as 4294967295.
    return known ? (int32_t)code : ZQ_CODE_UNKNOWN;
}

static int64_t runformat(const char *format, const char *first, const char *second)
{
    // The format's length includes its two %s, so there are four bytes more than the text needs.
    size_t size = strlen( format ) + strlen( first ) + strlen( second ) + 1;
    char *line = malloc( size );
    if( !line ) {
        return ZQ_NOT_STARTED;
    }
    snprintf( line, size, format, first, second );
    int64_t code = runline( line );
    free( line );
    return code;
}

int64_t zq_hSysRun(const char *program, const char *args)
{
    return *program ? runformat( "\"%s\" %s", program, args ) : ZQ_NOT_STARTED;
}

int64_t zq_hSysShell(const char *command)
{
    const char *shell = getenv( "COMSPEC" );
    shell = shell && *shell ? shell : "cmd.exe";
    // /s takes off the outer quotes, and no others.
    return runformat( *command ? "\"%s\" /s /c \"%s\"" : "\"%s\"%s", shell, command );
}
