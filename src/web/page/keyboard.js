// Keys for the program, from the keyboard or the one that a phone shows. INPUT's field takes its own.
{
    // Scan codes of the PC's first keyboards, in order
    const CODES = ("- Escape Digit1 Digit2 Digit3 Digit4 Digit5 Digit6 Digit7 Digit8 Digit9 Digit0 Minus Equal Backspace"
        + " Tab KeyQ KeyW KeyE KeyR KeyT KeyY KeyU KeyI KeyO KeyP BracketLeft BracketRight Enter ControlLeft"
        + " KeyA KeyS KeyD KeyF KeyG KeyH KeyJ KeyK KeyL Semicolon Quote Backquote ShiftLeft Backslash"
        + " KeyZ KeyX KeyC KeyV KeyB KeyN KeyM Comma Period Slash ShiftRight NumpadMultiply AltLeft Space CapsLock"
        + " F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 NumLock ScrollLock Numpad7 Numpad8 Numpad9 NumpadSubtract Numpad4 Numpad5"
        + " Numpad6 NumpadAdd Numpad1 Numpad2 Numpad3 Numpad0 NumpadDecimal - - IntlBackslash F11 F12").split(" ");
    const MORE_CODES = {
        Home: 71, ArrowUp: 72, PageUp: 73, ArrowLeft: 75, ArrowRight: 77, End: 79, ArrowDown: 80, PageDown: 81,
        Insert: 82, Delete: 83, NumpadEnter: 28, NumpadDivide: 53, ControlRight: 29, AltRight: 56,
    };
    const CONTROLS = { Backspace: 8, Tab: 9, Enter: 13, Escape: 27 };
    const SHIFT = 1, CTRL = 2, ALT = 4;

    const catcher = document.getElementById("keys");
    let isWanted = false, isAwaited = false;    // the program has asked for keys before; it waits for one
    page.takeKeys = () => isWanted = true;
    page.awaitKey = isNow => isAwaited = isNow;

    const scancode = event => MORE_CODES[event.code] || Math.max(CODES.indexOf(event.code), 0);
    const held = event => event.getModifierState("AltGraph") ? event.shiftKey * SHIFT
        : event.shiftKey * SHIFT | event.ctrlKey * CTRL | event.altKey * ALT;

    const character = event => {
        if (event.key in CONTROLS) return CONTROLS[event.key];
        const code = [...event.key].length === 1 ? event.key.codePointAt(0) : 0;
        return held(event) & CTRL && /[a-z]/i.test(event.key) ? code & 31 : code;
    };

    // What the browser does with these is worth more than what a program could.
    const isBrowsers = event => event.metaKey || event.key === "F11" || event.key === "F12"
        || (event.ctrlKey && event.shiftKey)
        || (!picture.isOpen() && held(event) & CTRL && event.key.length === 1);

    const press = (scancode, character, held, isRepeated) => {
        if (picture.isOpen()) program.tell("_zq_pageKeyDown", scancode, character, held);
        else program.tell("typeKey", scancode, character, isRepeated);
    };

    // A phone's keyboard often tells no keys, only the text that they make.
    const isUnknown = event => event.isComposing || event.key === "Unidentified" || event.key === "Process";

    addEventListener("keydown", event => {
        if (!program.isRunning() || isBrowsers(event) || isUnknown(event) || input.take()) return;
        press(scancode(event), character(event), held(event), event.repeat);
        if (picture.isOpen() || isWanted) event.preventDefault();
    });
    addEventListener("keyup", event => {
        if (picture.isOpen()) program.tell("_zq_pageKeyUp", scancode(event));
    });
    addEventListener("blur", () => {
        if (picture.isOpen()) program.tell("_zq_pageFocusLost");
    });

    // A word may change as long as it is typed: each time, the program gets the difference.
    const FILLING = " ";                // so that Backspace has something to delete
    let known = FILLING;
    const forgetWord = () => known = catcher.value = FILLING;
    forgetWord();
    catcher.addEventListener("compositionend", forgetWord);
    catcher.addEventListener("input", event => {
        const text = catcher.value;
        let same = 0;
        while (same < known.length && known[same] === text[same]) same++;
        for (let i = same; i < known.length; i++) press(CODES.indexOf("Backspace"), CONTROLS.Backspace, 0, false);
        for (const sign of text.slice(same)) press(0, sign.codePointAt(0), 0, false);
        known = text;
        if (!event.isComposing) forgetWord();
    });

    // Touching the page brings the phone's keyboard up, unless the program takes the finger for a mouse.
    addEventListener("click", () => {
        const isTouched = matchMedia("(pointer: coarse)").matches, wantsKeys = isAwaited || !picture.takesTaps();
        if (program.isRunning() && isTouched && !input.take() && wantsKeys) catcher.focus({ preventScroll: true });
    });
}
