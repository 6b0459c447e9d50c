import { type ComponentType, lazy, Suspense } from 'react'
import { MemoryRouter } from 'react-router'
import { useSettingsStore } from '#/account/settingsStore'
import { PartBoundary } from '#/app/frame/PartBoundary'
import { setPerfMode, usePerfMode } from '#/core/device/perfMode'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import './kit.css'

export const GROUPS = Object.entries(import.meta.glob<{ default: ComponentType }>(['./[a-z]*.tsx', '!./main.tsx', '!./*.test.tsx'])).map(
  ([path, load]) => ({ name: path.slice(2, -4), Examples: lazy(load) }),
)

function Switch({ now, other, onClick }: { now: string; other: string; onClick: () => void }) {
  return (
    <PlainButton className="hit h-8 rounded-full bg-surface px-3 text-ink-muted shadow-elev-1" onClick={onClick} title={`Turn to ${other}`}>
      {now}
    </PlainButton>
  )
}

/** All groups, or only the requested ones. */
export function Kit({ only }: { only?: readonly string[] }) {
  const settings = useSettingsStore()
  const perf = usePerfMode()
  const { setTheme, setLocale } = settings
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
        <PartBoundary key={name}>
          <MemoryRouter>
            <Suspense>
              <Examples />
            </Suspense>
          </MemoryRouter>
        </PartBoundary>
      ))}
    </div>
  )
}
