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
