// How a program ends.
{
    let hasEnded = false;
    // A reason: something has stopped it.
    const end = reason => {
        if (hasEnded) return;
        hasEnded = true;
        if (Module.isInPage) {
            onmessage = null;
            if (Module.terminal) Module.terminal.finish();
            Module.tell("end", reason);
        } else {
            if (reason) {
                console.error(reason);
                process.exitCode = 1;
            }
            process.exit();
        }
    };
    Module.onExit = code => {
        if (!Module.isInPage) process.exitCode = code;
        end("");
    };

    // WebAssembly has no signals. What they tell elsewhere comes as an exception, and the runtime library reports it, if
    // the program was built with checks for errors. Nobody waits for the program's exceptions (start-web.c): all come
    // here, also the one by which it ends.
    const SIGFPE = 8, SIGSEGV = 11;
    const conclude = error => {
        if (hasEnded) return;
        const text = String(error.message || error);
        let reason = /unreachable/.test(text) ? "division by zero" : text;
        try {
            if (error instanceof WebAssembly.RuntimeError || error instanceof RangeError) {
                Module._zq_hFault(/divi/.test(reason) ? SIGFPE : SIGSEGV);
            }
        } catch (exit) {
            reason = "";
        }
        end(reason);
    };
    if (Module.isInPage) {
        for (const event of ["error", "unhandledrejection"]) {
            addEventListener(event, news => {
                news.preventDefault();
                conclude(news.reason || news.error);
            });
        }
    } else {
        for (const event of ["uncaughtException", "unhandledRejection"]) process.prependListener(event, conclude);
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
