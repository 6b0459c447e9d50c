/** Files of tests follow each other in one browser: none begins with what the one before it has stored. */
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
