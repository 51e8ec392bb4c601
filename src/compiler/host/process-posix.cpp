// Running other programs on POSIX systems.

#include "host/host.h"

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

// Starts other programs with posix_spawnp, waits for them, and cleans up when a signal ends the
// compiler. HOSTRUN and HOSTRUNREAD prepare the child's standard output, then both go through
// start() and finish(). While finish() waits, `running` holds the child, which is how the signal
// handler finds it.
extern char **environ;

constexpr int NOT_STARTED = -1;

static volatile pid_t running;  // the program that is waited for

// A linker spends half of its time on the first touch of small pages. Where the C library knows how,
// the tools take huge ones.
static void allowhugepages() {
    // The last argument, false, leaves a value that the user has set.
    setenv("GLIBC_TUNABLES", "glibc.malloc.hugetlb=1:glibc.malloc.top_pad=8388608", false);
}

static bool start(const std::string &program, const std::vector<std::string> &arguments,
                  posix_spawn_file_actions_t &actions, pid_t &child) {
    std::vector<char *> argv;
    argv.push_back(const_cast<char *>(program.c_str()));
    for( const std::string &argument : arguments ) argv.push_back(const_cast<char *>(argument.c_str()));
    argv.push_back(nullptr);

    allowhugepages();
    // What is still buffered here would otherwise appear after the child's output.
    fflush(stdout);
    return posix_spawnp(&child, program.c_str(), &actions, nullptr, argv.data(), environ) == 0;
}

static int finish(pid_t child) {
    int status;
    running = child;
    // A signal handler that returns can break off the wait; the child still runs then, so it is
    // waited for again.
    while( waitpid(child, &status, 0) < 0 ) {
        if( errno != EINTR ) return NOT_STARTED;
    }
    running = 0;
    // A child that signal 11 ended gives 128 + 11 = 139.
    return WIFSIGNALED(status) ? HOSTKILLED + WTERMSIG(status) : WEXITSTATUS(status);
}

int HOSTRUN(const std::string &program, const std::vector<std::string> &arguments, HOSTOUTPUT output) {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if( output == HOSTOUTPUT_DISCARDED )
        posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t child;
    bool started = start(program, arguments, actions, child);
    posix_spawn_file_actions_destroy(&actions);
    return started ? finish(child) : NOT_STARTED;
}

int HOSTRUNREAD(const std::string &program, const std::vector<std::string> &arguments, std::string &output) {
    output.clear();
    int ends[2];
    if( pipe(ends) != 0 ) return NOT_STARTED;

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addclose(&actions, ends[0]);
    // If standard output was closed, the pipe's end may already have its number, and closing it
    // would leave the child without output.
    if( ends[1] != STDOUT_FILENO ) {
        posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
        posix_spawn_file_actions_addclose(&actions, ends[1]);
    }
    pid_t child;
    bool started = start(program, arguments, actions, child);
    posix_spawn_file_actions_destroy(&actions);
    // The child has its own copy. While this one is open, read() would never report the end of the
    // data.
    close(ends[1]);

    char part[4096];
    ssize_t count;
    while( started && ((count = read(ends[0], part, sizeof part)) > 0 || (count < 0 && errno == EINTR)) ) {
        if( count > 0 ) output.append(part, size_t(count));
    }
    close(ends[0]);
    // Waiting comes after reading: a child that fills the pipe would block, and so would the wait
    // for it.
    return started ? finish(child) : NOT_STARTED;
}

// ---- interruption

static constexpr int interrupts[] = { SIGINT, SIGTERM, SIGHUP, SIGQUIT, SIGPIPE };
static void (*beforeinterrupt)();

static void interrupted(int number) {
    if( running ) {  // it could still write
        kill(running, number);
        waitpid(running, nullptr, 0);
    }
    beforeinterrupt();
    // With the default action back, the raised signal ends the process, so its parent sees which
    // signal it was. It is blocked until the handler returns.
    signal(number, SIG_DFL);
    raise(number);
}

void HOSTBEFOREINTERRUPT(void (*action)()) {
    beforeinterrupt = action;
    for( int number : interrupts ) {
        struct sigaction handler;
        sigaction(number, nullptr, &handler);
        // A signal that is ignored stays ignored. On a second call the handlers are already in
        // place, and just the action changes.
        if( handler.sa_handler != SIG_DFL ) continue;  // nohup
        handler.sa_handler = interrupted;
        sigaction(number, &handler, nullptr);
    }
}

void HOSTHOLDINTERRUPTS(bool hold) {
    sigset_t set;
    sigemptyset(&set);
    for( int number : interrupts ) sigaddset(&set, number);
    // Blocked signals are not lost; they arrive when they are unblocked.
    sigprocmask(hold ? SIG_BLOCK : SIG_UNBLOCK, &set, nullptr);
}
