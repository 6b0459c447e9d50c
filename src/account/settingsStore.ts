import { create } from 'zustand'
import { setHapticsEnabled } from '#/core/device/haptics'
import { applySystemBars } from '#/core/device/systemBars'
import { persisted } from '#/lib/persistedStore'
import { oneOf, shaped } from '#/lib/shapes'
import { getLocale, LOCALES, type Locale, setLocale } from '#/ui/i18n/locale'
import { type SoundCategory, setSoundCategory, setSoundEnabled, setSoundVolume } from '#/ui/sound/engine'
import { applySettings, entriesOf, setting, settingsFrom } from './settingRow'

export const THEMES = ['light', 'dark', 'system'] as const
export type Theme = (typeof THEMES)[number]

const systemDark = typeof matchMedia === 'undefined' ? null : matchMedia('(prefers-color-scheme: dark)')

export function applyTheme(theme: Theme): void {
  const dark = theme === 'dark' || (theme === 'system' && !!systemDark?.matches)
  if (typeof document !== 'undefined') document.documentElement.dataset.theme = dark ? 'dark' : 'light'
  applySystemBars(dark)
}

const look = entriesOf('/settings/look', 'settings.look.title')
const sounds = entriesOf('/settings/sound', 'sound.title')

export const SETTINGS = {
  theme: setting<Theme>({
    usual: 'light',
    apply: applyTheme,
    server: 'theme',
    choices: THEMES,
    search: [look('theme', 'me.theme', 'search.h.theme')],
  }),
  locale: setting<Locale>({
    usual: getLocale(),
    apply: setLocale,
    server: 'locale',
    choices: LOCALES,
    search: [look('lang', 'me.lang', 'search.h.lang')],
  }),
  sound: setting<boolean>({
    usual: true,
    apply: setSoundEnabled,
    server: null,
    search: [entriesOf('/settings/sound', 'settings.look.title')('sound', 'sound.title', 'search.h.sound')],
  }),
  /** 0 to 1. */
  soundVolume: setting<number>({ usual: 1, apply: setSoundVolume, server: null, search: [] }),
  soundChannels: setting<Record<SoundCategory, boolean>>({
    usual: { ui: true, social: true, game: true },
    apply: (channels) => {
      for (const [channel, on] of Object.entries(channels)) setSoundCategory(channel as SoundCategory, on)
    },
    server: null,
    search: [
      sounds('sound-ui', 'sound.ui', 'search.h.soundUi'),
      sounds('sound-social', 'sound.social', 'search.h.soundSocial'),
      sounds('sound-game', 'sound.game', 'search.h.soundGame'),
    ],
  }),
  haptics: setting<boolean>({
    usual: true,
    apply: setHapticsEnabled,
    server: null,
    search: [look('haptics', 'look.haptics', 'search.h.haptics')],
  }),
}

type SettingsState = ReturnType<typeof settingsFrom<typeof SETTINGS>> & { setSoundChannel: (channel: SoundCategory, on: boolean) => void }

/** The app's own settings. Each takes effect at once, and at the next start before the first paint. */
export const useSettingsStore = create<SettingsState>()(
  persisted(
    (set, get) => {
      const settings = settingsFrom(SETTINGS, set)
      return {
        ...settings,
        setSoundVolume: (volume) => settings.setSoundVolume(Math.min(1, Math.max(0, volume))),
        setSoundChannel: (channel, on) => settings.setSoundChannels({ ...get().soundChannels, [channel]: on }),
      }
    },
    {
      name: 'kv.settings',
      version: 2,
      whose: 'phone',
      read: shaped({ theme: oneOf(THEMES), locale: oneOf(LOCALES) }),
      migrate: (stored) => stored,
      onRead: (state) => applySettings(SETTINGS, state),
    },
  ),
)

systemDark?.addEventListener('change', () => {
  if (useSettingsStore.getState().theme === 'system') applyTheme('system')
})
