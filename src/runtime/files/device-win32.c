// Files, pipes, printers and serial ports on Windows.
#include <windows.h>
#include <stdio.h>
#include <stdlib.h>
#include "files/device.h"

// Gives the file table its opens, reads, writes and locks by calling Win32 directly, and keeps no
// state of its own between calls. A handle comes from an open, pipe, printer or serial call, moves
// data through zq_hSysRead and zq_hSysWrite, and ends in zq_hSysClose; a pipe's process is then
// waited for in zq_hSysPipeEnd. Most refusals pass through this switch, which folds the system's
// codes into a few runtime errors, with ZQ_ERR_FILEIO for the rest. GetLastError must be read
// right after the call that failed, since a later call may overwrite it.
static int32_t errorfrom(DWORD code)
{
    switch( code ) {
    case ERROR_FILE_NOT_FOUND:
    case ERROR_PATH_NOT_FOUND:
    case ERROR_NO_MORE_FILES:
    case ERROR_INVALID_NAME:
    case ERROR_INVALID_DRIVE:      return ZQ_ERR_NOTFOUND;
    case ERROR_ACCESS_DENIED:
    case ERROR_SHARING_VIOLATION:
    case ERROR_LOCK_VIOLATION:
    case ERROR_ALREADY_EXISTS:
    case ERROR_FILE_EXISTS:
    case ERROR_DIR_NOT_EMPTY:
    case ERROR_DIRECTORY:
    case ERROR_WRITE_PROTECT:      return ZQ_ERR_ACCESS;
    case ERROR_NOT_ENOUGH_MEMORY:
    case ERROR_OUTOFMEMORY:        return ZQ_ERR_MEMORY;
    default:                       return ZQ_ERR_FILEIO;
    }
}

static DWORD rights(int access)
{
    return access == ZQ_ACCESS_READ ? GENERIC_READ
         : access == ZQ_ACCESS_WRITE ? GENERIC_WRITE : GENERIC_READ | GENERIC_WRITE;
}

static HANDLE create(const char *name, const ZQOPEN *how)
{
    // The table says what others may still do, so each entry shares the opposite of what it locks:
    // ZQ_LOCK_READ leaves them only writing. The mask with ZQ_LOCK_BOTH keeps the index within 0
    // to 3.
    static const DWORD shares[] = {
        [ZQ_LOCK_SHARED] = FILE_SHARE_READ | FILE_SHARE_WRITE,
        [ZQ_LOCK_READ]   = FILE_SHARE_WRITE,
        [ZQ_LOCK_WRITE]  = FILE_SHARE_READ,
        [ZQ_LOCK_BOTH]   = 0,
    };
    // Reading needs a file that exists. OUTPUT empties an old one, while the other modes keep its
    // contents and create it when missing.
    DWORD disposition = how->access == ZQ_ACCESS_READ ? OPEN_EXISTING
                      : how->mode == ZQ_MODE_OUTPUT ? CREATE_ALWAYS : OPEN_ALWAYS;
    return CreateFileA( name, rights( how->access ), shares[how->lock & ZQ_LOCK_BOTH], NULL,
                        disposition, FILE_ATTRIBUTE_NORMAL, NULL );
}

int32_t zq_hSysOpen(const char *name, ZQOPEN *how, ZQHANDLE *handle)
{
    HANDLE file = INVALID_HANDLE_VALUE;
    if( how->mode == ZQ_MODE_INPUT ) {
        how->access = ZQ_ACCESS_READ;
    } else if( how->mode == ZQ_MODE_OUTPUT || how->mode == ZQ_MODE_APPEND ) {
        how->access = ZQ_ACCESS_WRITE;
    }
    // INPUT, OUTPUT and APPEND have set their access above, so only the other modes can get here
    // without one. The loop stops at the first success and leaves that wish in how->access; if all
    // three fail, the error is that of the last try.
    if( how->access == ZQ_ACCESS_ANY ) {
        // Without a wish, binary files take what the file allows.
        static const uint8_t wishes[] = { ZQ_ACCESS_BOTH, ZQ_ACCESS_READ, ZQ_ACCESS_WRITE };
        for( size_t i = 0; i < sizeof wishes && file == INVALID_HANDLE_VALUE; i++ ) {
            how->access = wishes[i];
            file = create( name, how );
        }
    } else {
        file = create( name, how );
    }
    if( file == INVALID_HANDLE_VALUE ) {
        return errorfrom( GetLastError() );
    }
    // Pipes, consoles and serial lines are no disk files and have no offsets. For them, or when
    // the query fails, identity stays as the caller set it.
    how->seekable = GetFileType( file ) == FILE_TYPE_DISK;
    BY_HANDLE_FILE_INFORMATION info;
    if( how->seekable && GetFileInformationByHandle( file, &info ) ) {
        how->identity = info.dwVolumeSerialNumber ^ info.nFileIndexLow;
    }
    *handle = (ZQHANDLE)file;
    return ZQ_OK;
}

int32_t zq_hSysClose(ZQHANDLE handle)
{
    return CloseHandle( (HANDLE)handle ) ? ZQ_OK : errorfrom( GetLastError() );
}

// Splits an offset into the two halves of an OVERLAPPED: 0x100000010 becomes Offset 0x10 and
// OffsetHigh 1. NULL stands for the handle's own position. The end is -1, which fills both halves
// with ones, so that each write finds the file's end anew.
static OVERLAPPED *place(OVERLAPPED *at, int64_t offset)
{
    if( offset == ZQ_OFFSET_NONE ) {
        return NULL;
    }
    if( offset == ZQ_OFFSET_END ) {
        offset = -1;                    // what Windows calls it
    }
    memset( at, 0, sizeof *at );
    at->Offset = (DWORD)offset;
    at->OffsetHigh = (DWORD)(offset >> 32);
    return at;
}

enum { PORTION_MAX = 1 << 30 };     // counts are 32 bits wide here

ZQINT zq_hSysRead(ZQHANDLE handle, void *to, size_t len, int64_t offset)
{
    OVERLAPPED at;
    DWORD n = 0;
    // One call moves at most 1 GiB, so a request for 3 GiB returns early with a third of it, and
    // the caller has to loop.
    if( ReadFile( (HANDLE)handle, to, len < PORTION_MAX ? (DWORD)len : PORTION_MAX, &n, place( &at, offset ) ) ) {
        return n;
    }
    DWORD code = GetLastError();
    // Nothing comes of a range in which another handle has locked a record, though what lies in front may be read.
    if( code == ERROR_LOCK_VIOLATION && len > 1 ) {
        return zq_hSysRead( handle, to, len / 2, offset );
    }
    // With an offset given, ReadFile reports the end of a file as a failure, and so does a pipe
    // whose writer has gone. Both are a plain end to the caller.
    int isend = code == ERROR_HANDLE_EOF || code == ERROR_BROKEN_PIPE || code == ERROR_PIPE_NOT_CONNECTED;
    return isend ? 0 : -1;
}

ZQINT zq_hSysWrite(ZQHANDLE handle, const void *from, size_t len, int64_t offset)
{
    OVERLAPPED at;
    DWORD n = 0;
    return WriteFile( (HANDLE)handle, from, len < PORTION_MAX ? (DWORD)len : PORTION_MAX, &n,
                      place( &at, offset ) ) ? (ZQINT)n : -1;
}

int64_t zq_hSysSize(ZQHANDLE handle)
{
    LARGE_INTEGER size;
    return GetFileSizeEx( (HANDLE)handle, &size ) ? size.QuadPart : -1;
}

// Windows unlocks only a range that was locked with the same start and length, not a part of one.
int32_t zq_hSysLockRange(ZQHANDLE handle, int64_t from, int64_t len, int lock)
{
    DWORD low = (DWORD)from, high = (DWORD)(from >> 32);
    DWORD lenlow = (DWORD)len, lenhigh = (DWORD)(len >> 32);
    BOOL done = lock ? LockFile( (HANDLE)handle, low, high, lenlow, lenhigh )
                     : UnlockFile( (HANDLE)handle, low, high, lenlow, lenhigh );
    return done ? ZQ_OK : errorfrom( GetLastError() );
}

int32_t zq_hSysPipe(const char *command, int reads, ZQHANDLE *handle, ZQHANDLE *process)
{
    SECURITY_ATTRIBUTES inherited = { sizeof inherited, NULL, TRUE };
    HANDLE readend, writeend;
    if( !CreatePipe( &readend, &writeend, &inherited, 0 ) ) {
        return errorfrom( GetLastError() );
    }
    HANDLE ours = reads ? readend : writeend;
    HANDLE theirs = reads ? writeend : readend;
    // The child must not inherit our end. If it held a copy of the write end of its own input, it
    // would never see that input end.
    SetHandleInformation( ours, HANDLE_FLAG_INHERIT, 0 );

    STARTUPINFOA start = { .cb = sizeof start, .dwFlags = STARTF_USESTDHANDLES };
    start.hStdInput = reads ? GetStdHandle( STD_INPUT_HANDLE ) : theirs;
    start.hStdOutput = reads ? theirs : GetStdHandle( STD_OUTPUT_HANDLE );
    start.hStdError = GetStdHandle( STD_ERROR_HANDLE );

    // /s takes off the outer quotes, and no others.
    static const char shell[] = "cmd.exe /s /c \"%s\"";
    // The size of the format counts its "%s" and the final zero, so the finished line fits with
    // two bytes to spare.
    size_t len = sizeof shell + strlen( command );
    char *line = malloc( len );
    PROCESS_INFORMATION info;
    BOOL started = FALSE;
    if( line ) {
        snprintf( line, len, shell, command );
        started = CreateProcessA( NULL, line, NULL, NULL, TRUE, 0, NULL, NULL, &start, &info );
        free( line );
    }
    // Our copy of the child's end has to go, started or not. While we held a write end ourselves,
    // reading the command's output would never come to an end.
    CloseHandle( theirs );
    // What is started is cmd.exe, so a command that the shell can't find does not fail here.
    if( !started ) {
        CloseHandle( ours );
        return ZQ_ERR_NOTFOUND;
    }
    CloseHandle( info.hThread );
    *handle = (ZQHANDLE)ours;
    *process = (ZQHANDLE)info.hProcess;
    return ZQ_OK;
}

// Windows reports a reader that has gone through the result of WriteFile and raises no signal, so
// the plain write is enough.
ZQINT zq_hSysPipeWrite(ZQHANDLE handle, const void *from, size_t len)
{
    return zq_hSysWrite( handle, from, len, ZQ_OFFSET_NONE );
}

// Close the pipe first, as endfile() does: a command that reads until its input ends would
// otherwise keep this wait from returning. The exit code is not asked for.
int32_t zq_hSysPipeEnd(ZQHANDLE process)
{
    WaitForSingleObject( (HANDLE)process, INFINITE );
    CloseHandle( (HANDLE)process );
    return ZQ_OK;
}

// "LPT1:" as the name of the device: without the colon and what follows it.
static int32_t opendevice(const char *name, const char *fallback, ZQHANDLE *handle)
{
    char path[32];
    const char *colon = strchr( name, ':' );
    int len = colon ? (int)(colon - name) : (int)strlen( name );
    if( len == (int)strlen( fallback ) - 1 ) {      // "LPT:" is the first one
        snprintf( path, sizeof path, "\\\\.\\%s", fallback );
    } else {
        // The prefix reaches ports such as COM10 that have no plain file name. At most 16
        // characters of the name are taken, which fits path with its prefix.
        snprintf( path, sizeof path, "\\\\.\\%.*s", len < 16 ? len : 16, name );
    }
    // Serial ports can't be shared, hence the 0, and a device can only be opened as something that
    // exists.
    HANDLE device = CreateFileA( path, GENERIC_READ | GENERIC_WRITE, 0, NULL, OPEN_EXISTING, 0, NULL );
    if( device == INVALID_HANDLE_VALUE ) {
        return ZQ_ERR_UNAVAILABLE;
    }
    *handle = (ZQHANDLE)device;
    return ZQ_OK;
}

// The printer is a device here, so *process becomes 0 even if the open fails.
int32_t zq_hSysPrinter(const char *name, ZQHANDLE *handle, ZQHANDLE *process)
{
    *process = 0;
    return opendevice( name, "LPT1", handle );
}

int32_t zq_hSysSerial(const char *name, ZQHANDLE *handle)
{
    int32_t error = opendevice( name, "COM1", handle );
    if( error != ZQ_OK ) {
        return error;
    }
    const char *colon = strchr( name, ':' );
    DCB line = { .DCBlength = sizeof line };
    // The line's present state is read first, so "COM1:" alone sets again what it found. For
    // "COM1:9600,n,8,1" the text behind the colon changes that state before it is set.
    if( GetCommState( (HANDLE)*handle, &line )
        && (!colon || !colon[1] || BuildCommDCBA( colon + 1, &line ))
        && SetCommState( (HANDLE)*handle, &line ) ) {
        return ZQ_OK;
    }
    // After an error *handle is closed already, and the caller must not use or close it.
    CloseHandle( (HANDLE)*handle );
    return ZQ_ERR_ARGUMENT;
}

int32_t zq_hSysDelete(const char *name)
{
    return DeleteFileA( name ) ? ZQ_OK : errorfrom( GetLastError() );
}

// MoveFileA does not replace an existing file; such a name gives ZQ_ERR_ACCESS.
int32_t zq_hSysRename(const char *oldname, const char *newname)
{
    return MoveFileA( oldname, newname ) ? ZQ_OK : errorfrom( GetLastError() );
}

// Call it straight after the refusal, on the same thread, before another system call changes the
// code.
int32_t zq_hSysError(void)
{
    return errorfrom( GetLastError() );
}
