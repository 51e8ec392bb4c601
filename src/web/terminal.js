// The text screen of the page.
