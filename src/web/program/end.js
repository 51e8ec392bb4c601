// How a program ends that does not reach its last statement.

// WebAssembly has no signals. What they tell elsewhere comes as an exception, and the runtime library reports it.
{
    const SIGFPE = 8, SIGSEGV = 11;
    let stack;                          // where the program began; it may have left none
    Module.onRuntimeInitialized = () => stack = stackSave();

    const report = error => {
        if (!(error instanceof WebAssembly.RuntimeError || error instanceof RangeError)) return error;
        try {
            runtimeKeepaliveCounter = 0;
            stackRestore(stack);
            Module._zq_hFault(/divi|unreachable/.test(error.message) ? SIGFPE : SIGSEGV);
        } catch (exit) {
            return exit;
        }
        return error;
    };
    const handle = handleException;
    handleException = error => handle(report(error));

    // Behind a SLEEP nobody waits for the program's exceptions. One that is not its way to end has stopped a program
    // that was built without checks for errors, and here is the last place to tell.
    const conclude = event => {
        const error = report(event.reason || event.error), text = String(error.message || error);
        event.preventDefault();
        if (!(error instanceof ExitStatus)) end(/unreachable/.test(text) ? "division by zero" : text);
    };
    const end = reason => {
        onmessage = null;
        if (Module.terminal) Module.terminal.finish();
        Module.tell("end", reason);
    };
    if (Module.isInPage) {
        Module.onExit = () => end("");
        addEventListener("error", conclude);
        addEventListener("unhandledrejection", conclude);
    } else {
        for (const event of ["uncaughtException", "unhandledRejection"]) process.prependListener(event, handleException);
    }
}

// A null pointer leads to memory like any other, which nothing else uses: what has been written there tells, if late.
{
    const WORDS_CHECKED = 64;
    Module.checkNull = () => {
        const words = HEAPU32.subarray(0, WORDS_CHECKED);
        if (words.every(word => word === 0)) return;
        words.fill(0);
        throw new WebAssembly.RuntimeError("a null pointer has been written to");
    };
}

// A thread that waits counts as work to come, but END ends the program.
{
    const exitAfterWork = exit;
    exit = (status, isReturn) => {
        Module.checkNull();
        if (!isReturn) runtimeKeepaliveCounter = 0;
        return exitAfterWork(status, isReturn);
    };
}
