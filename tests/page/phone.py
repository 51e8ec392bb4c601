from browser import Page

TAP = "document.activeElement.blur(), document.querySelector('canvas').click(), document.activeElement.id"


def row(text):
    return f"[...document.querySelectorAll('#text div')].find(row => row.textContent.startsWith('{text}'))"


with Page(width=390, height=700, scale=2, touch=True) as page:
    page.wait(f"document.querySelector('canvas').offsetWidth > 0 && ({TAP}) === 'keys'")
    page.ask("Input.insertText", text="x")
    page.wait(f"({TAP}) !== 'keys'")                # the program asks for the mouse now
    page.click(100, 100)
    page.wait_text("The program has ended.")
    page.wait_text("The last row")
    page.wait(f"{row('The last')}.getBoundingClientRect().bottom <= document.getElementById('end').getBoundingClientRect().top")
    assert page.value(f"{row('Name')}.offsetHeight === {row('The last')}.offsetHeight"), "the table's row is broken"
