// The field in which the reader types for INPUT. It stands in the program's text.

const input = (() => {
    const field = document.createElement("input");
    for (const name of ["autocapitalize", "autocomplete", "autocorrect"]) field.setAttribute(name, "off");
    field.spellcheck = false;

    let isAsking = false;
    let typedAhead = 0;                 // so much of the text was typed before the field stood there: more may come

    const fit = () => field.style.setProperty("--length", field.value.length + 1);

    // The rest is for the next INPUT.
    const enter = rest => {
        isAsking = false;
        program.tell("enterLine", field.value);
        field.replaceWith(field.value); // until the program shows it
        field.value = rest;
        typedAhead = rest.length;
        fit();
    };

    const withoutLast = text => [...text].slice(0, -1).join("");

    page.typeInLine = (characters, isEntered) => {
        const caret = typedAhead === field.selectionStart ? "end" : "preserve";
        let kept = field.value.slice(0, typedAhead), added = "";
        for (const character of characters) {
            if (character !== "\b") added += character;
            else if (added) added = withoutLast(added);
            else kept = withoutLast(kept);
        }
        field.setRangeText(added, kept.length, typedAhead, caret);
        typedAhead = kept.length + added.length;
        fit();
        if (isEntered) enter("");
    };

    field.addEventListener("input", fit);
    field.addEventListener("keydown", event => {
        event.stopPropagation();        // it is not the program's key
        if (event.key === "Enter" && !event.isComposing) enter("");
    });
    field.addEventListener("paste", event => {
        const lines = event.clipboardData.getData("text").split(/\r?\n/);
        if (lines.length === 1) return;
        event.preventDefault();
        const rest = lines.pop() + field.value.slice(field.selectionEnd);
        field.value = field.value.slice(0, field.selectionStart) + lines.shift();
        enter(rest);
        for (const line of lines) program.tell("enterLine", line);
    });

    return {
        field,
        ask: isNow => isAsking = isNow,
        // True: the reader types here, wherever the last click was.
        take() {
            const isHere = isAsking && field.isConnected;
            if (isHere) field.focus({ preventScroll: true });
            return isHere;
        },
    };
})();
