// The program's way to its page, and its waits. It runs beside the page, in a worker: so the page lives while the
// program computes, and shows what it has been told.
//
// For all scripts in this folder: what shortens them with -O 2 loses declarations with a pattern, const { x } = ...

Module.isInPage = typeof importScripts === "function";      // and not under node

// A message is the name of a function and its arguments. Those for the page name one of page's (../page), those for the
// program one of Module's: of C's that are exported, or of these scripts'.
if (Module.isInPage) {
    Module.tell = (...message) => postMessage(message);
    onmessage = event => {
        const act = Module[event.data.shift()];
        if (act) act(...event.data);
        Module.wake();
    };
}

// The program waits so many milliseconds, or until something happens in the page.
{
    let end = null;                     // of the wait under way
    const finish = isWoken => {
        const resolve = end;
        end = null;
        if (resolve) resolve(isWoken);
    };
    // Timers would make each short wait one of 4 milliseconds.
    let soon = () => setImmediate(finish, 0);
    if (Module.isInPage) {
        const channel = new MessageChannel();
        channel.port1.onmessage = () => finish(0);
        soon = () => channel.port2.postMessage(0);
    }
    Module.wake = () => finish(1);
    Module.pause = milliseconds => new Promise(resolve => {
        Module.checkNull();
        if (Module.terminal) Module.terminal.show();
        const timer = milliseconds > 0 ? setTimeout(finish, milliseconds, 0) : soon();
        end = isWoken => {
            if (milliseconds > 0) clearTimeout(timer);
            resolve(isWoken);
        };
    });
}

// At each refresh of the display
Module.showPicture = () => {
    Module._zq_pageFrame();
    Module.tell("awaitRefresh");
};
