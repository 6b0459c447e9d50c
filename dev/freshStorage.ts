// The app would wait for the user to return, and each test for the app.
if (document.hidden) throw new Error('The browser hides the test page. Keep its window open and in front.')

/** Test files run one after another in the same browser, so each begins by clearing the storage. */
localStorage.clear()
const databases = await indexedDB.databases()
await Promise.all(
  databases.map(
    ({ name }) =>
      new Promise((resolve) => {
        const gone = indexedDB.deleteDatabase(name!)
        gone.onsuccess = resolve
        gone.onerror = resolve
      }),
  ),
)

export {}
