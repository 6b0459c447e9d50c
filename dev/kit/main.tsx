// A page that shows every component of the kit in every state. To add a group, add a file beside this one, with a lower-case name and a
// component as its default export. Address parameters: ?only=controls,sheet&lang=fa&theme=dark&perf=lite
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { useSettingsStore } from '#/account/settingsStore'
import { setPerfMode } from '#/core/device/perfMode'
import { loadTexts } from '#/core/i18n/dictionaries'
import { DIR, getLocale } from '#/core/i18n/locale'
import { Kit } from './Kit'

const asked = new URLSearchParams(location.search)
const readParam = <Word extends string>(words: readonly Word[], name: string) => words.find((word) => word === asked.get(name))

const { setTheme, setLocale } = useSettingsStore.getState()
const theme = readParam(['light', 'dark'], 'theme')
const locale = readParam(['fa', 'en'], 'lang')
if (theme) setTheme(theme)
if (locale) setLocale(locale)
// The app's own page does this before any module runs.
document.documentElement.dir = DIR[getLocale()]
setPerfMode(readParam(['full', 'lite'], 'perf'))

await loadTexts()
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <Kit only={asked.get('only')?.split(',')} />
  </StrictMode>,
)
