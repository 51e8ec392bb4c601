// Other programs, on Linux.
#define _GNU_SOURCE
#include <errno.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/wait.h>
#include <unistd.h>
#include "files/file.h"
#include "system/system.h"

extern char **environ;

static int32_t exitcode(pid_t pid)
{
    int status;
    while( waitpid( pid, &status, 0 ) < 0 ) {
        if( errno != EINTR ) {          // whoever started this program has told it to forget others
            return ZQ_CODE_UNKNOWN;
        }
    }
    // As shells report a program that a signal has ended.
    return WIFEXITED( status ) ? WEXITSTATUS( status ) : 128 + WTERMSIG( status );
}

// Blanks separate arguments, quotes keep them together. Writes the texts into place.
static int splitargs(char *text, char **argv)
{
    int count = 0;
    char *to = text;
    while( *text ) {
        while( *text == ' ' || *text == '\t' ) {
            text++;
        }
        if( !*text ) {
            break;
        }
        argv[count++] = to;
        for( int quoted = 0; *text && (quoted || (*text != ' ' && *text != '\t')); text++ ) {
            if( *text == '"' ) {
                quoted = !quoted;
            } else {
                *to++ = *text;
            }
        }
        if( *text ) {
            text++;
        }
        *to++ = 0;
    }
    return count;
}

// A name without a folder is looked for as shells do, then in the current folder.
static int findprogram(const char *program, char *to, size_t size)
{
    const char *folders = getenv( "PATH" );
    if( strchr( program, '/' ) ) {
        return snprintf( to, size, "%s", program ) < (int)size && access( to, X_OK ) == 0;
    }
    while( folders && *folders ) {
        int len = (int)strcspn( folders, ":" );
        if( snprintf( to, size, "%.*s/%s", len, folders, program ) < (int)size && access( to, X_OK ) == 0 ) {
            return 1;
        }
        folders += len + (folders[len] == ':');
    }
    return snprintf( to, size, "./%s", program ) < (int)size && access( to, X_OK ) == 0;
}

static void miss(int number)
{
    (void)number;
}

// Of the child, which has this program's memory until it becomes the other one: no handler may run there. Nor may the
// terminal stop it, since this program waits for it and could not be stopped then: the child misses that.
static void forgethandlers(void)
{
    for( int number = 1; number < NSIG; number++ ) {
        int stops = number == SIGTSTP || number == SIGTTIN || number == SIGTTOU;
        if( signal( number, stops ? miss : SIG_DFL ) == SIG_IGN ) {
            signal( number, SIG_IGN );
        }
    }
}

// The child keeps files until it is the other program, and a moment longer, and with them the locks that CLOSE frees.
// Its streams stay: a printer or a port may have got the number of one that was closed.
static void forgetfiles(void)
{
    for( int i = 0; i <= ZQ_FILES_MAX; i++ ) {
        int fd = zq_hFiles[i].kind == ZQ_KIND_FILE ? (int)zq_hFiles[i].handle : -1;
        if( fd > STDERR_FILENO ) {
            close( fd );
        }
    }
}

int zq_hSysStart(const char *program, char **argv, int from, int stream)
{
    char path[4096];
    if( !findprogram( program, path, sizeof path ) ) {
        return -1;
    }
    sigset_t all, before;
    sigfillset( &all );
    pthread_sigmask( SIG_SETMASK, &all, &before );
    volatile int failed = 0;
    pid_t pid = vfork();
    if( pid == 0 ) {
        dup2( from, stream );
        forgetfiles();                  // behind it: a file that is being closed may have had the pipe's handle
        zq_hStackLimitRestore();
        forgethandlers();
        pthread_sigmask( SIG_SETMASK, &before, NULL );
        execve( path, argv, environ );
        failed = 1;
        _exit( 127 );
    }
    pthread_sigmask( SIG_SETMASK, &before, NULL );
    if( pid >= 0 && failed ) {
        exitcode( pid );
        return -1;
    }
    return pid;
}

static int64_t spawn(const char *program, char **argv)
{
    zq_hLock( &zq_hEnvironment );
    pid_t pid = zq_hSysStart( program, argv, STDIN_FILENO, STDIN_FILENO );
    zq_hUnlock( &zq_hEnvironment );
    return pid < 0 ? ZQ_NOT_STARTED : exitcode( pid );
}

int64_t zq_hSysRun(const char *program, const char *args)
{
    size_t len = strlen( args );
    char *text = malloc( len + 2 );
    char **argv = malloc( (len / 2 + 3) * sizeof *argv );
    int64_t code = ZQ_NOT_STARTED;
    if( text && argv && *program ) {
        memcpy( text, args, len + 1 );
        argv[0] = (char *)program;
        argv[1 + splitargs( text, argv + 1 )] = NULL;
        code = spawn( program, argv );
    }
    free( argv );
    free( text );
    return code;
}

int64_t zq_hSysShell(const char *command)
{
    if( !*command ) {
        zq_hLock( &zq_hEnvironment );
        const char *own = getenv( "SHELL" );        // the text stays, also when the variable changes
        zq_hUnlock( &zq_hEnvironment );
        return zq_hSysRun( own && *own ? own : "/bin/sh", "" );
    }
    char *argv[] = { "sh", "-c", (char *)command, NULL };
    return spawn( "/bin/sh", argv );
}
