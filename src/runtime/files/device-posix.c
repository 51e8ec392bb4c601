// Files, pipes, printers and serial ports on Linux.
#define _GNU_SOURCE
#define _FILE_OFFSET_BITS 64
#include <errno.h>
#include <fcntl.h>
#include <limits.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>
#include "files/device.h"
#include "system/system.h"

enum { NEW_FILE_RIGHTS = 0666, DEVICE_SHIFT = 20 };

static int32_t errorfrom(int code)
{
    switch( code ) {
    case ENOENT:
    case ENOTDIR: return ZQ_ERR_NOTFOUND;
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR:
    case EEXIST:
    case ENOTEMPTY:
    case ETXTBSY: return ZQ_ERR_ACCESS;
    case ENOMEM:  return ZQ_ERR_MEMORY;
    case ENOSYS:  return ZQ_ERR_UNAVAILABLE;
    default:      return ZQ_ERR_FILEIO;
    }
}

static int openflags(const ZQOPEN *how)
{
    switch( how->mode ) {
    case ZQ_MODE_INPUT:  return 0;
    case ZQ_MODE_OUTPUT: return O_CREAT | O_TRUNC;
    case ZQ_MODE_APPEND: return O_CREAT | O_APPEND;
    default:             return how->access == ZQ_ACCESS_READ ? 0 : O_CREAT;
    }
}

static int accessflags(int access)
{
    return access == ZQ_ACCESS_READ ? O_RDONLY : access == ZQ_ACCESS_WRITE ? O_WRONLY : O_RDWR;
}

// Without a wish, binary files take what the file allows.
static int openany(const char *name, ZQOPEN *how)
{
    static const uint8_t wishes[] = { ZQ_ACCESS_BOTH, ZQ_ACCESS_READ, ZQ_ACCESS_WRITE };
    const int flags = openflags( how ) | O_CLOEXEC;
    int fd = -1;
    for( size_t i = 0; i < sizeof wishes && fd < 0; i++ ) {
        how->access = wishes[i];
        fd = open( name, accessflags( how->access ) | flags, NEW_FILE_RIGHTS );
        if( fd < 0 && errno != EACCES && errno != EROFS && errno != EPERM ) {
            break;
        }
    }
    return fd;
}

static int openas(const char *name, ZQOPEN *how)
{
    if( how->mode == ZQ_MODE_INPUT ) {
        how->access = ZQ_ACCESS_READ;
    } else if( how->mode == ZQ_MODE_OUTPUT || how->mode == ZQ_MODE_APPEND ) {
        how->access = ZQ_ACCESS_WRITE;
    } else if( how->access == ZQ_ACCESS_ANY ) {
        return openany( name, how );
    }
    // Emptying the file must wait until it is known that nobody has locked it.
    int flags = openflags( how ) & ~(how->lock ? O_TRUNC : 0);
    return open( name, accessflags( how->access ) | flags | O_CLOEXEC, NEW_FILE_RIGHTS );
}

// A program may start with closed standard streams. What it prints must not end up in a file that
// got the number of one.
static int besidestreams(int fd)
{
    if( fd < 0 || fd > STDERR_FILENO ) {
        return fd;
    }
    int moved = fcntl( fd, F_DUPFD_CLOEXEC, STDERR_FILENO + 1 );
    close( fd );
    return moved;
}

int32_t zq_hSysOpen(const char *name, ZQOPEN *how, ZQHANDLE *handle)
{
    int fd = besidestreams( openas( name, how ) );
    if( fd < 0 ) {
        return errorfrom( errno );
    }
    struct stat st;
    int32_t error = ZQ_OK;
    int shares = how->lock == ZQ_LOCK_WRITE && !(how->access & ZQ_ACCESS_WRITE);    // with others that only read
    if( fstat( fd, &st ) != 0 ) {
        error = errorfrom( errno );
    } else if( S_ISDIR( st.st_mode ) ) {
        error = ZQ_ERR_ACCESS;
    } else if( how->lock && flock( fd, LOCK_NB | (shares ? LOCK_SH : LOCK_EX) ) != 0 ) {
        error = errno == EWOULDBLOCK ? ZQ_ERR_ACCESS : errorfrom( errno );
    } else if( how->lock && how->mode == ZQ_MODE_OUTPUT && S_ISREG( st.st_mode ) && ftruncate( fd, 0 ) != 0 ) {
        error = errorfrom( errno );
    }
    if( error != ZQ_OK ) {
        close( fd );
        return error;
    }
    how->seekable = S_ISREG( st.st_mode ) || S_ISBLK( st.st_mode );
    how->identity = (uintptr_t)st.st_ino ^ (uintptr_t)st.st_dev << DEVICE_SHIFT;
    *handle = fd;
    return ZQ_OK;
}

int32_t zq_hSysClose(ZQHANDLE handle)
{
    if( zq_hThreaded ) {
        flock( (int)handle, LOCK_UN );  // or a program that another thread just starts would keep OPEN's for a while
    }
    return close( (int)handle ) == 0 ? ZQ_OK : errorfrom( errno );
}

ZQINT zq_hSysRead(ZQHANDLE handle, void *to, size_t len, int64_t offset)
{
    ssize_t n;
    do {
        n = offset == ZQ_OFFSET_NONE ? read( (int)handle, to, len )
                                     : pread64( (int)handle, to, len, offset );
    } while( n < 0 && errno == EINTR );
    return n;
}

ZQINT zq_hSysWrite(ZQHANDLE handle, const void *from, size_t len, int64_t offset)
{
    ssize_t n;
    do {
        n = offset < 0 ? write( (int)handle, from, len ) : pwrite64( (int)handle, from, len, offset );
    } while( n < 0 && errno == EINTR );
    return n;
}

int64_t zq_hSysSize(ZQHANDLE handle)
{
    struct stat64 st;
    return fstat64( (int)handle, &st ) == 0 ? st.st_size : -1;
}

// Locks belong to the open file, as on Windows. Those of a process end when it closes any of its numbers
// for that file.
int32_t zq_hSysLockRange(ZQHANDLE handle, int64_t from, int64_t len, int lock)
{
    struct flock64 range = { .l_type = lock ? F_WRLCK : F_UNLCK, .l_whence = SEEK_SET,
                             .l_start = from, .l_len = len };
    if( fcntl( (int)handle, F_OFD_SETLK, &range ) == 0 ) {
        return ZQ_OK;
    }
    // A file that is only read takes a lock against writers.
    if( errno == EBADF && lock ) {
        range.l_type = F_RDLCK;
        if( fcntl( (int)handle, F_OFD_SETLK, &range ) == 0 ) {
            return ZQ_OK;
        }
    }
    if( errno == EINVAL ) {             // the system has no such locks
        return ZQ_ERR_UNAVAILABLE;
    }
    return errno == EAGAIN ? ZQ_ERR_ACCESS : errorfrom( errno );
}

int32_t zq_hSysPipe(const char *command, int reads, ZQHANDLE *handle, ZQHANDLE *process)
{
    int ends[2];
    if( pipe2( ends, O_CLOEXEC ) != 0 ) {
        return errorfrom( errno );
    }
    int ours = besidestreams( reads ? ends[0] : ends[1] );
    int theirs = besidestreams( reads ? ends[1] : ends[0] );
    char *argv[] = { "sh", "-c", (char *)command, NULL };
    zq_hLock( &zq_hEnvironment );
    int pid = ours < 0 || theirs < 0 ? -1
            : zq_hSysStart( "/bin/sh", argv, theirs, reads ? STDOUT_FILENO : STDIN_FILENO );
    zq_hUnlock( &zq_hEnvironment );
    close( theirs );
    if( pid < 0 ) {
        close( ours );
        return ZQ_ERR_FILEIO;
    }
    *handle = ours;
    *process = pid;
    return ZQ_OK;
}

// SIGPIPE would end the program, and what its other files have in their buffers would be lost. It is held back for
// this call alone: programs that are started inherit what is ignored, and standard output keeps it.
ZQINT zq_hSysPipeWrite(ZQHANDLE handle, const void *from, size_t len)
{
    sigset_t pipesignal, before;
    sigemptyset( &pipesignal );
    sigaddset( &pipesignal, SIGPIPE );
    pthread_sigmask( SIG_BLOCK, &pipesignal, &before );
    ZQINT n = zq_hSysWrite( handle, from, len, ZQ_OFFSET_NONE );
    if( n < (ZQINT)len ) {              // also behind a part that the command still took
        const struct timespec now = { 0 };
        sigtimedwait( &pipesignal, NULL, &now );        // takes the signal away, if there is one
    }
    pthread_sigmask( SIG_SETMASK, &before, NULL );
    return n;
}

int32_t zq_hSysPipeEnd(ZQHANDLE process)
{
    int status;
    while( waitpid( (pid_t)process, &status, 0 ) < 0 ) {
        if( errno != EINTR ) {
            return ZQ_ERR_FILEIO;
        }
    }
    return ZQ_OK;
}

// Not atoi: compiled where the C library is new, it would ask for one as new wherever programs are linked.
static int decimal(const char *digits)
{
    int number = 0;
    while( *digits >= '0' && *digits <= '9' && number <= (INT_MAX - 9) / 10 ) {
        number = number * 10 + (*digits++ - '0');
    }
    return number;
}

// The number in "LPT2:" or "COM2:...", from 1.
static int devicenumber(const char *name)
{
    while( *name && (*name < '0' || *name > '9') && *name != ':' ) {
        name++;
    }
    int number = decimal( name );
    return number > 0 ? number : 1;
}

int32_t zq_hSysPrinter(const char *name, ZQHANDLE *handle, ZQHANDLE *process)
{
    char path[32];
    snprintf( path, sizeof path, "/dev/lp%d", devicenumber( name ) - 1 );
    *process = 0;
    int fd = besidestreams( open( path, O_WRONLY | O_CLOEXEC ) );
    if( fd >= 0 ) {
        *handle = fd;
        return ZQ_OK;
    }
    if( system( "command -v lp >/dev/null 2>&1" ) != 0 ) {
        return ZQ_ERR_UNAVAILABLE;
    }
    return zq_hSysPipe( "lp -s", 0, handle, process );
}

static speed_t speedof(int baud)
{
    static const struct { int baud; speed_t speed; } speeds[] = {
        { 300, B300 },     { 600, B600 },     { 1200, B1200 },   { 2400, B2400 },     { 4800, B4800 },
        { 9600, B9600 },   { 19200, B19200 }, { 38400, B38400 }, { 57600, B57600 },   { 115200, B115200 },
        { 230400, B230400 },
    };
    for( size_t i = 0; i < sizeof speeds / sizeof *speeds; i++ ) {
        if( speeds[i].baud == baud ) {
            return speeds[i].speed;
        }
    }
    return B0;
}

// The next of "9600,n,8,1": its first character, or null where it is left out.
static const char *nextoption(const char **options)
{
    const char *option = *options + strspn( *options, " " );
    const char *end = option + strcspn( option, "," );
    *options = *end ? end + 1 : end;
    return option < end ? option : NULL;
}

static int nextnumber(const char **options, int otherwise)
{
    const char *option = nextoption( options );
    return option && *option >= '0' && *option <= '9' ? decimal( option ) : otherwise;
}

// "COM2" is /dev/ttyS1, "/dev/ttyUSB0" itself, and any other name no port.
static int serialpath(char *path, size_t size, const char *name, size_t len)
{
    if( *name == '/' ) {
        return snprintf( path, size, "%.*s", (int)len, name ) < (int)size;
    }
    if( strncasecmp( name, "com", 3 ) != 0 || strspn( name + 3, "0123456789" ) != len - 3 ) {
        return 0;
    }
    snprintf( path, size, "/dev/ttyS%d", devicenumber( name ) - 1 );
    return 1;
}

// After the last colon, as a path may have others: baud, parity (n, e, o), data bits, stop bits. Each may be left out,
// and what follows has no meaning here. A path that is there has no options behind it.
int32_t zq_hSysSerial(const char *name, ZQHANDLE *handle)
{
    char path[PATH_MAX];
    const char *colon = *name == '/' && access( name, F_OK ) == 0 ? NULL : strrchr( name, ':' );
    const char *options = colon ? colon + 1 : "";
    int baud = nextnumber( &options, 300 );
    const char *option = nextoption( &options );
    char parity = option ? *option : 'n';
    int data = nextnumber( &options, 8 );
    int stop = nextnumber( &options, 1 );
    speed_t speed = speedof( baud );
    if( !serialpath( path, sizeof path, name, colon ? (size_t)(colon - name) : strlen( name ) ) ) {
        return ZQ_ERR_NOTFOUND;
    }
    if( speed == B0 || data < 5 || data > 8 ) {         // or the end of a path that isn't there
        return access( path, F_OK ) == 0 ? ZQ_ERR_ARGUMENT : ZQ_ERR_NOTFOUND;
    }
    int fd = besidestreams( open( path, O_RDWR | O_NOCTTY | O_CLOEXEC ) );
    if( fd < 0 ) {
        return errorfrom( errno );
    }
    struct termios line;
    if( tcgetattr( fd, &line ) != 0 ) {
        close( fd );
        return ZQ_ERR_UNAVAILABLE;
    }
    static const tcflag_t sizes[] = { CS5, CS6, CS7, CS8 };
    cfmakeraw( &line );
    cfsetspeed( &line, speed );
    line.c_cflag &= ~(CSIZE | PARENB | PARODD | CSTOPB);
    line.c_cflag |= CLOCAL | CREAD | sizes[data - 5];
    line.c_cflag |= (parity | 0x20) == 'e' ? PARENB : (parity | 0x20) == 'o' ? PARENB | PARODD : 0;
    line.c_cflag |= stop == 2 ? CSTOPB : 0;
    tcsetattr( fd, TCSANOW, &line );
    *handle = fd;
    return ZQ_OK;
}

int32_t zq_hSysDelete(const char *name)
{
    return unlink( name ) == 0 ? ZQ_OK : errorfrom( errno );
}

int32_t zq_hSysRename(const char *oldname, const char *newname)
{
    return rename( oldname, newname ) == 0 ? ZQ_OK : errorfrom( errno );
}

int32_t zq_hSysError(void)
{
    return errorfrom( errno );
}
