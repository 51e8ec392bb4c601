// Running other programs on Windows.

#include "host/host.h"

#include <cstdio>
#include <windows.h>

// Starts other programs with CreateProcessA, waits for them, and cleans up on Ctrl+C and similar
// events. HOSTRUN and HOSTRUNREAD choose the handle for the child's output; start() builds the
// command line and finish() waits and turns the exit code into the host's form. The console
// handler runs on a thread of its own, so it shares `running` and the lock `held` with the main
// thread.
constexpr int NOT_STARTED = -1;

// Windows passes one text, which the program splits again: blanks and double quotes need this form,
// and backslashes count only in front of a double quote.
static void appendargument(std::string &line, const std::string &argument) {
    if( !line.empty() ) line += ' ';
    // An empty argument has to be quoted as well, or it would vanish from the line.
    if( !argument.empty() && argument.find_first_of(" \t\n\v\"") == std::string::npos ) {
        line += argument;
        return;
    }
    line += '"';
    size_t backslashes = 0;
    for( char c : argument ) {
        // Backslashes before a double quote are doubled, and one more escapes the quote: x\"y is
        // written as x\\\"y, of which the first backslash was already there when the quote was
        // met.
        if( c == '"' ) line.append(backslashes + 1, '\\');
        backslashes = c == '\\' ? backslashes + 1 : 0;
        line += c;
    }
    // The closing quote would be escaped by backslashes at the end, so they are doubled too: "a
    // b\" ends in two.
    line.append(backslashes, '\\');
    line += '"';
}

static std::string findprogram(const std::string &program) {
    if( program.find_first_of("/\\:") != std::string::npos ) return program;
    char found[MAX_PATH];
    DWORD length = SearchPathA(nullptr, program.c_str(), ".exe", MAX_PATH, found, nullptr);
    // SearchPathA gives 0 when nothing is found and the size needed when the buffer is too small.
    // The name then stays as it is, and CreateProcessA decides.
    return length && length < MAX_PATH ? std::string(found, length) : program;
}

static bool start(const std::string &program, const std::vector<std::string> &arguments, HANDLE output, HANDLE &child) {
    std::string line;
    appendargument(line, program);
    for( const std::string &argument : arguments ) appendargument(line, argument);

    STARTUPINFOA startup = {};
    startup.cb = sizeof startup;
    startup.dwFlags = STARTF_USESTDHANDLES;
    startup.hStdInput = GetStdHandle(STD_INPUT_HANDLE);
    startup.hStdOutput = output;
    startup.hStdError = GetStdHandle(STD_ERROR_HANDLE);

    fflush(stdout);
    PROCESS_INFORMATION process;
    // With handles inherited, the child gets each one that is marked inheritable, not just the
    // three named in `startup`.
    if( !CreateProcessA(findprogram(program).c_str(), line.data(),
                        nullptr, nullptr, true, 0, nullptr, nullptr, &startup, &process) )
        return false;
    CloseHandle(process.hThread);
    child = process.hProcess;
    return true;
}

static volatile HANDLE running;  // the program that is waited for

static int finish(HANDLE child) {
    DWORD code = 0;
    running = child;
    WaitForSingleObject(child, INFINITE);
    // Cleared before the handle is closed, since the console handler waits on what it finds here.
    running = nullptr;
    GetExitCodeProcess(child, &code);
    CloseHandle(child);
    // Exceptions end a program with codes such as 0xC0000005, negative as an int. They become
    // HOSTKILLED, because negative results mean that the program was not started.
    return int(code) < 0 ? HOSTKILLED : int(code);
}

int HOSTRUN(const std::string &program, const std::vector<std::string> &arguments, HOSTOUTPUT output) {
    SECURITY_ATTRIBUTES inherit = { sizeof inherit, nullptr, true };
    HANDLE target = GetStdHandle(STD_OUTPUT_HANDLE);
    if( output == HOSTOUTPUT_DISCARDED )
        target = CreateFileA("NUL", GENERIC_WRITE, FILE_SHARE_WRITE, &inherit, OPEN_EXISTING, 0, nullptr);
    HANDLE child;
    bool started = start(program, arguments, target, child);
    // Only the handle opened here is closed; the other one is the compiler's own standard output.
    if( output == HOSTOUTPUT_DISCARDED ) CloseHandle(target);
    return started ? finish(child) : NOT_STARTED;
}

int HOSTRUNREAD(const std::string &program, const std::vector<std::string> &arguments, std::string &output) {
    output.clear();
    SECURITY_ATTRIBUTES inherit = { sizeof inherit, nullptr, true };
    HANDLE reader, writer;
    if( !CreatePipe(&reader, &writer, &inherit, 0) ) return NOT_STARTED;
    // The child has no use for the reading end and must not inherit it.
    SetHandleInformation(reader, HANDLE_FLAG_INHERIT, 0);

    HANDLE child;
    bool started = start(program, arguments, writer, child);
    // ReadFile fails, and so ends the loop, only when all writing ends are closed, this one
    // included.
    CloseHandle(writer);
    char part[4096];
    DWORD count;
    while( started && ReadFile(reader, part, sizeof part, &count, nullptr) && count ) output.append(part, count);
    CloseHandle(reader);
    return started ? finish(child) : NOT_STARTED;
}

// ---- interruption

static void (*beforeinterrupt)();
static SRWLOCK held = SRWLOCK_INIT;

// Runs beside the main thread, and the system ends the process after it.
static BOOL WINAPI interrupted(DWORD) {
    constexpr DWORD PATIENCE = 2000;  // milliseconds: the program that runs has been told to end, too
    // Waits until the main thread is not holding interrupts. The lock is not released, so the main
    // thread cannot begin another such section while files are deleted.
    AcquireSRWLockExclusive(&held);
    if( running ) WaitForSingleObject(running, PATIENCE);
    _fcloseall();  // open files cannot be deleted
    beforeinterrupt();
    return false;
}

void HOSTBEFOREINTERRUPT(void (*action)()) {
    // Registered on the first call alone; a second registration would run the handler twice.
    if( !beforeinterrupt ) SetConsoleCtrlHandler(interrupted, true);
    beforeinterrupt = action;
}

void HOSTHOLDINTERRUPTS(bool hold) {
    // An SRW lock is not recursive: holding twice in a row on one thread blocks forever.
    if( hold ) AcquireSRWLockExclusive(&held);
    else ReleaseSRWLockExclusive(&held);
}
