/** Files of tests follow each other in one browser: none begins with what the one before it has stored. */
localStorage.clear()
