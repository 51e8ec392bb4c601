// The window that SCREEN opens: a canvas above the text, and the mouse on it. A finger is a mouse, too.

const picture = (() => {
    const stage = document.getElementById("stage"), canvas = stage.firstElementChild;
    const context = canvas.getContext("2d", { alpha: false });
    const BUTTONS = [1, 2, 4];          // left, right, middle: the browser numbers them as the program does
    const STEP = { 0: 100, 1: 3, 2: 1 };    // of the wheel, in pixels, lines or pages
    let isOpen = false, wantsFullscreen = false;

    // That the page has without scrolling, above the bar that tells the program's end
    const end = document.getElementById("end");
    const room = () => {
        const MARGINS = document.fullscreenElement ? { x: 0, y: 0 } : { x: 16, y: 40 };
        const { clientWidth, clientHeight } = document.documentElement;
        return { width: clientWidth - MARGINS.x, height: clientHeight - MARGINS.y - end.offsetHeight };
    };

    // Whole multiples are sharp. Where pixels are small, a picture that would leave much room takes all of it.
    const fit = () => {
        const MOST_ROOM = 0.75, { width, height } = room();
        const most = devicePixelRatio * Math.min(width / canvas.width, height / canvas.height);
        const whole = Math.floor(most), isSharp = whole > 0 && (devicePixelRatio < 2 || whole >= MOST_ROOM * most);
        const times = (isSharp ? whole : most) / devicePixelRatio;
        canvas.style.width = canvas.width * times + "px";
        canvas.style.height = canvas.height * times + "px";
        canvas.style.imageRendering = isSharp ? "pixelated" : "auto";
    };
    addEventListener("resize", fit);

    // The program shows what has changed, and asks for the next one.
    page.awaitRefresh = () => requestAnimationFrame(() => program.tell("showPicture"));

    // ------------------------------------------------------------------------ the mouse

    let buttons = 0, turned = 0;
    const point = event => {
        const place = canvas.getBoundingClientRect();
        program.tell("_zq_pagePointer", (event.clientX - place.left) * canvas.width / place.width,
            (event.clientY - place.top) * canvas.height / place.height, 1);
        const changed = buttons ^ event.buttons;
        buttons = event.buttons;
        for (const button of BUTTONS) if (changed & button) program.tell("_zq_pageButton", button, buttons & button);
    };
    for (const event of ["pointerdown", "pointermove", "pointerup", "pointercancel"]) {
        canvas.addEventListener(event, point);
    }
    canvas.addEventListener("pointerdown", event => canvas.setPointerCapture(event.pointerId));
    // A finger that has gone leaves the mouse where it was: the program may not have seen its tap yet.
    canvas.addEventListener("pointerleave", event => {
        if (event.pointerType === "mouse") program.tell("_zq_pagePointer", 0, 0, 0);
    });
    canvas.addEventListener("wheel", event => {
        if (!program.isRunning()) return;
        turned -= event.deltaY / STEP[event.deltaMode];
        const steps = Math.trunc(turned);
        turned -= steps;
        if (steps) program.tell("_zq_pageWheel", steps);
        event.preventDefault();
    });
    canvas.addEventListener("contextmenu", event => event.preventDefault());
    // Browsers allow it only behind a click.
    canvas.addEventListener("click", () => {
        if (wantsFullscreen && stage.requestFullscreen) stage.requestFullscreen().catch(() => {});
        wantsFullscreen = false;
    });

    // ------------------------------------------------------------------------ for window-web.c

    let takesTaps = false;              // the program asks for the mouse
    page.takeTaps = isTaking => takesTaps = isTaking;

    page.openPicture = (width, height, isFullscreen) => {
        isOpen = true;
        wantsFullscreen = isFullscreen;
        canvas.width = width;
        canvas.height = height;
        stage.hidden = false;
        fit();
        text.giveWay();
    };
    page.closePicture = () => {
        isOpen = false;
        stage.hidden = true;
        if (document.fullscreenElement) document.exitFullscreen();
    };
    page.showRows = (pixels, row) => {
        context.putImageData(new ImageData(pixels, canvas.width), 0, row);
    };
    page.showPointer = isShown => canvas.style.cursor = isShown ? "" : "none";
    page.setTitle = title => document.title = title;

    return { isOpen: () => isOpen, takesTaps: () => isOpen && takesTaps, fit, room };
})();
