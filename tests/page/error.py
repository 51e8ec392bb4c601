from browser import Page

with Page() as page:
    page.wait_text("The program has ended.")
    page.wait_text("runtime error 20 (file not found) at line 13")
    assert "a note\n' Files live" in page.text() and "never" not in page.text(), page.text()
    page.wait("document.querySelector('.error') && document.title === 'error'")
