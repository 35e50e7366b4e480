import '@/app/pages/theme.css'

// Several files share one browser, one after the other: what the last one kept is not for the next.
localStorage.clear()
for (const { name } of await indexedDB.databases()) {
  await new Promise(done => {
    const removal = indexedDB.deleteDatabase(name!)
    for (const event of ['success', 'error', 'blocked']) removal.addEventListener(event, done)
  })
}
