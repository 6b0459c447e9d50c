// A minimal app with screens and sheets, for testing the back button. Tests control it by text: `run('open sheet; push /a')`.
import { useEffect, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { type NavigateFunction, useLocation, useNavigationType } from 'react-router'
import { installHardwareBack, syncBackOnNavigation, useBackClose } from '#/ui/navigation/backStack'
import { leaveTo, useBackFallback } from '#/ui/navigation/navigation'
import { ScreenRouter } from '#/ui/navigation/ScreenRouter'
import { useNavigate } from '#/ui/navigation/useNavigate'

let navigate: NavigateFunction
let setOpen: (change: (now: string[]) => string[]) => void
let setGlobal: (open: boolean) => void
/** How often the app component itself was rendered. */
let drawn = 0

const closeSheet = (name: string) => setOpen((now) => now.filter((other) => other !== name))

const acts: Record<string, (name: string) => unknown> = {
  push: (path) => navigate(path),
  replace: (path) => navigate(path, { replace: true }),
  leave: (path) => leaveTo(navigate, path),
  open: (name) => setOpen((now) => [...now, name]),
  close: closeSheet,
  global: (state) => setGlobal(state === 'on'),
  press: () => window.kvShell.emit('App', 'backButton'),
  browser: () => history.back(),
  goOn: () => (window as unknown as { goOn: () => void }).goOn(),
  wait: (ms) => new Promise((resolve) => setTimeout(resolve, Number(ms))),
  /** Runs the given commands after the next history traversal was requested and before it happens. */
  meanwhile: (act) => {
    navigation.traverseTo = (key) => {
      Reflect.deleteProperty(navigation, 'traverseTo')
      const trip = navigation.traverseTo(key)
      run(act)
      return trip
    }
  },
}

async function run(script: string): Promise<void> {
  for (const act of script.split('; ')) {
    const [verb = '', ...object] = act.split(' ')
    const done = acts[verb]?.(object.join(' '))
    if (verb === 'wait') await done
  }
}

function Sheet({ name }: { name: string }) {
  const [page, setPage] = useState(name === 'steps' ? 2 : 1)
  useBackClose(true, () => {
    if (page > 1) setPage(page - 1)
    else if (name === 'slow') setTimeout(closeSheet, 40, name)
    else if (name !== 'busy') closeSheet(name)
  })
  return ` ${name}${page > 1 ? page : ''}`
}

function Fallback() {
  useBackFallback('/parent')
  return null
}

function Screen({ path }: { path: string }) {
  const [open, change] = useState<string[]>([])
  setOpen = change
  return (
    <>
      {path}
      {path === '/child' && <Fallback />}
      {open.map((name) => (
        <Sheet key={name} name={name} />
      ))}
    </>
  )
}

function App() {
  const { pathname } = useLocation()
  const type = useNavigationType()
  const [global, change] = useState(false)
  navigate = useNavigate()
  setGlobal = change
  // biome-ignore lint/correctness/useExhaustiveDependencies: after every change of the location, as the app's root does it
  useEffect(() => syncBackOnNavigation(type), [type, pathname])
  useBackClose(global, () => change(false))
  useEffect(() => {
    drawn++
  })
  return (
    <p>
      <Screen key={pathname} path={pathname} />
      {global && ' global'}
    </p>
  )
}

Object.assign(window, { run, timesDrawn: () => drawn })
installHardwareBack()
if (location.hash === '#hasty') acts.press!('')
createRoot(document.body).render(
  <ScreenRouter>
    <App />
  </ScreenRouter>,
)
