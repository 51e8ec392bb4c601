// Locks inside the library. A program without threads pays a test or two for each.
#ifndef ZQ_LOCK_H
#define ZQ_LOCK_H

#include <stdint.h>
#ifdef __gnu_linux__
#include <sys/single_threaded.h>
#endif

// All zero bytes = free. Who has it may take it again, but frees it once: an error can end the program in the
// middle of anything.
typedef struct {
    void     *word[6];
    uintptr_t owner;                // a thread, or 0
    int32_t   tries;                // threads in zq_hLockTry: all others let them go first, or it might never be free
} ZQLOCK;

extern int32_t zq_hThreaded;        // 1 before the program's first thread starts
enum { ZQ_CALLED_BY_THREADS = 2 };  // in its place, where others may have started some

// Held while the environment is read, changed, or handed to a new program: the C library moves its list for a variable
// that is new.
extern ZQLOCK zq_hEnvironment;

void zq_hLockWait(ZQLOCK *lock);
void zq_hLockFree(ZQLOCK *lock);
int  zq_hLockTry(ZQLOCK *lock);     // false: another thread has it, and has had a millisecond
void zq_hLockLeave(ZQLOCK *lock);   // frees it if this thread has it

// C libraries have threads, too, that call the program back. Linux tells of them before they begin, and may forget them
// while a lock is held.
static inline int zq_hHasThreads(void)
{
#ifdef __gnu_linux__
    if( !__libc_single_threaded && !zq_hThreaded ) {
        zq_hThreaded = ZQ_CALLED_BY_THREADS;
    }
#endif
    return zq_hThreaded;
}

static inline void zq_hLock(ZQLOCK *lock)
{
    if( zq_hHasThreads() ) {
        zq_hLockWait( lock );
    }
}

static inline void zq_hUnlock(ZQLOCK *lock)
{
    if( zq_hThreaded ) {
        zq_hLockFree( lock );
    }
}

// What the operating system has for it (lock-posix.c, lock-win32.c).
void zq_hSysLock(ZQLOCK *lock);
void zq_hSysUnlock(ZQLOCK *lock);
int  zq_hSysLockTry(ZQLOCK *lock);
void zq_hSysSleep(int32_t milliseconds);
// Ends a thread that could only wait for the program's end, unless it is the first: a C library may wait for its own.
#ifdef __gnu_linux__
void zq_hSysStopThread(void);
#else
static inline void zq_hSysStopThread(void) {}
#endif

#endif
