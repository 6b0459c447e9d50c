// The kit on a page of its own: every component in every state.
// A new group is a new file beside this one: small first letter, and a component as its default export.
// In the address: ?only=controls,sheet&lang=fa&theme=dark&perf=lite
import { type ComponentType, lazy, StrictMode, Suspense } from 'react'
import { createRoot } from 'react-dom/client'
import { useSettingsStore } from '#/account/settingsStore'
import { setPerfMode, usePerfMode } from '#/core/device/perfMode'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { DIR, getLocale } from '#/ui/i18n/locale'
import './kit.css'

const GROUPS = Object.entries(import.meta.glob<{ default: ComponentType }>(['./[a-z]*.tsx', '!./main.tsx'])).map(([path, load]) => ({
  name: path.slice(2, -4),
  Examples: lazy(load),
}))

const asked = new URLSearchParams(location.search)
const only = asked.get('only')?.split(',')
const oneOf = <Word extends string>(words: readonly Word[], name: string) => words.find((word) => word === asked.get(name))

const { setTheme, setLocale } = useSettingsStore.getState()
const theme = oneOf(['light', 'dark'], 'theme')
const locale = oneOf(['fa', 'en'], 'lang')
if (theme) setTheme(theme)
if (locale) setLocale(locale)
// The app's own page has done this before any module runs.
document.documentElement.dir = DIR[getLocale()]
setPerfMode(oneOf(['full', 'lite'], 'perf'))

function Switch({ now, other, onClick }: { now: string; other: string; onClick: () => void }) {
  return (
    <button
      type="button"
      className="hit h-8 rounded-full bg-surface px-3 text-ink-muted shadow-elev-1"
      onClick={onClick}
      title={`Turn to ${other}`}
    >
      {now}
    </button>
  )
}

function Kit() {
  const settings = useSettingsStore()
  const perf = usePerfMode()
  const otherTheme = settings.theme === 'dark' ? 'light' : 'dark'
  const otherLocale = settings.locale === 'fa' ? 'en' : 'fa'
  const otherPerf = perf === 'full' ? 'lite' : 'full'
  return (
    <div className="mx-auto flex max-w-3xl flex-col gap-8 px-4 pt-4 pb-24">
      <header dir="ltr" className="small flex flex-wrap items-center gap-2">
        <h1 className="h1 me-auto">Kit</h1>
        <Switch now={settings.locale} other={otherLocale} onClick={() => setLocale(otherLocale)} />
        <Switch now={settings.theme} other={otherTheme} onClick={() => setTheme(otherTheme)} />
        <Switch now={perf} other={otherPerf} onClick={() => setPerfMode(otherPerf)} />
        <nav className="flex basis-full flex-wrap gap-x-3 text-brand">
          <a href="?">all</a>
          {GROUPS.map(({ name }) => (
            <a key={name} href={`?only=${name}`}>
              {name}
            </a>
          ))}
        </nav>
      </header>
      {GROUPS.filter(({ name }) => !only || only.includes(name)).map(({ name, Examples }) => (
        <Suspense key={name}>
          <Examples />
        </Suspense>
      ))}
    </div>
  )
}

await loadTexts()
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Kit />
  </StrictMode>,
)
