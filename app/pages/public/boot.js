// Runs before the first paint, so that neither theme nor platform styles flash.
try {
  const root = document.documentElement
  const bridge = window.desktopBridge
  root.classList.add(`platform-${bridge ? bridge.platform : 'web'}`)
  if (/\/meet-window/.test(location.pathname)) {
    // The token in it must reach no history, no log and no error report.
    window.meetingQuery = location.search
    history.replaceState(null, '', location.pathname)
  }
  if (/\/(call|sms|dialpad|meet)-window/.test(location.pathname)) root.classList.add('frameless-window')
  const choice = localStorage.getItem('marnu-theme') || 'system'
  const dark =
    choice === 'dark' || (choice === 'system' && matchMedia('(prefers-color-scheme: dark)').matches)
  root.classList.toggle('dark', dark)
} catch {}
