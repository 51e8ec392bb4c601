// The program, in a worker of its own.

const page = {};                        // what the program calls by messages: each script adds its own

const program = (() => {
    const NAME = decodeURIComponent(location.pathname.split("/").pop()).replace(/\.html?$/, "");
    document.title = NAME;
    let worker = null;                  // while it runs

    // A reason: something has stopped it.
    page.end = reason => {
        worker.terminate();
        worker = null;
        const end = document.getElementById("end");
        if (reason) end.firstElementChild.textContent = `The program has been stopped: ${reason}.`;
        text.extend(() => {
            end.hidden = false;
            document.body.className = "ended";
            picture.fit();
        });
        if (document.fullscreenElement) document.exitFullscreen();
    };

    return {
        start(room) {
            const settings = `var Module = ${JSON.stringify({ thisProgram: NAME, room })};`;
            const code = document.getElementById("program").content.querySelector("script").textContent;
            worker = new Worker(URL.createObjectURL(new Blob([settings, code], { type: "text/javascript" })));
            worker.onmessage = event => {
                const [name, ...values] = event.data;
                page[name](...values);
            };
            worker.onerror = event => page.end(event.message || "the browser does not let it start");
        },
        isRunning: () => worker !== null,
        // A message is the name of a function and its arguments.
        tell(...message) {
            if (worker) worker.postMessage(message);
        },
    };
})();
