from browser import Page

PASTE = """{
    const data = new DataTransfer();
    data.setData("text", "two, three\\nk");
    document.activeElement.dispatchEvent(new ClipboardEvent("paste", { clipboardData: data, bubbles: true }));
}"""

with Page() as page:
    page.wait_text("row 1\n")                       # it has scrolled out
    page.wait_text("row 30\nName? ")
    page.wait("document.activeElement.matches('#text input')")
    page.press(*"AdaX", "Backspace", "ArrowLeft", "ArrowLeft", "-", "Enter")
    page.wait_text("Motto: ")
    page.press(*"one, ")
    page.value(PASTE)                               # its first line ends the input
    page.wait_text("A-da says one, two, three\nA key: ")
    page.press("x")
    page.wait_text("A key:  120 and then  0")
    page.press("y")                                 # ends SLEEP, and waits for INKEY
    page.wait_text("It computes without a pause")
    shown = page.text()
    assert "         placed 3 18" in shown and "view 4" in shown and "view 3" not in shown and "Name" not in shown, shown
    page.press("q")
    page.wait_text("The program has ended.")
