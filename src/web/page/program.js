// Starts the program in a worker of its own, and tells the reader when it has ended.

const page = {};                        // what the program calls by messages: each script adds its own

const program = (() => {
    const NAME = decodeURIComponent(location.pathname.split("/").pop()).replace(/\.html?$/, "");
    document.title = NAME;
    const code = document.getElementById("program").content.querySelector("script").textContent;
    const parts = [`var Module = ${JSON.stringify({ thisProgram: NAME })};`, code];
    const worker = new Worker(URL.createObjectURL(new Blob(parts, { type: "text/javascript" })));
    let isRunning = true;

    // A message is the name of a function and its arguments.
    const tell = (...message) => {
        if (isRunning) worker.postMessage(message);
    };
    worker.onmessage = event => {
        const [name, ...values] = event.data;
        page[name](...values);
    };
    worker.onerror = event => page.end(event.message);

    // A reason: something has stopped it.
    page.end = reason => {
        isRunning = false;
        worker.terminate();
        const end = document.getElementById("end");
        if (reason) end.firstElementChild.textContent = `The program has been stopped: ${reason}.`;
        end.hidden = false;
        if (document.fullscreenElement) document.exitFullscreen();
    };
    return { tell, isRunning: () => isRunning };
})();
