import { create } from 'zustand'
import { setHapticsEnabled } from '#/core/device/haptics'
import { applySystemBars } from '#/core/device/systemBars'
import { getLocale, LOCALES, type Locale, setLocale } from '#/core/i18n/locale'
import { type SoundCategory, setSoundCategory, setSoundEnabled, setSoundVolume } from '#/core/sound/engine'
import { persisted } from '#/core/storage/persistedStore'
import { clamp } from '#/lib/clamp'
import { boolean, fields, object, oneOf } from '#/lib/schema'
import { applySettings, searchEntriesOf, setting, settingsFrom } from './settingRow'

export const THEMES = ['light', 'dark', 'system'] as const
export type Theme = (typeof THEMES)[number]

const systemDark = typeof matchMedia === 'undefined' ? null : matchMedia('(prefers-color-scheme: dark)')

export function applyTheme(theme: Theme): void {
  const dark = theme === 'dark' || (theme === 'system' && !!systemDark?.matches)
  if (typeof document !== 'undefined') document.documentElement.dataset.theme = dark ? 'dark' : 'light'
  applySystemBars(dark)
}

const look = searchEntriesOf('/settings/look', 'settings.look.title')
const sounds = searchEntriesOf('/settings/sound', 'sound.title')

export const SETTINGS = {
  theme: setting<Theme>({
    defaultValue: 'light',
    apply: applyTheme,
    server: 'theme',
    choices: THEMES,
    search: [look('theme', 'me.theme', 'search.h.theme')],
  }),
  locale: setting<Locale>({
    defaultValue: getLocale(),
    apply: setLocale,
    server: 'locale',
    choices: LOCALES,
    search: [look('lang', 'me.lang', 'search.h.lang')],
  }),
  sound: setting<boolean>({
    defaultValue: true,
    apply: setSoundEnabled,
    server: null,
    search: [searchEntriesOf('/settings/sound', 'settings.look.title')('sound', 'sound.title', 'search.h.sound')],
  }),
  /** 0 to 1. */
  soundVolume: setting<number>({ defaultValue: 1, apply: setSoundVolume, server: null, search: [] }),
  soundChannels: setting<Record<SoundCategory, boolean>>({
    defaultValue: { ui: true, social: true, game: true },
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
    defaultValue: true,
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
        setSoundVolume: (volume) => settings.setSoundVolume(clamp(volume, 0, 1)),
        setSoundChannel: (channel, on) => settings.setSoundChannels({ ...get().soundChannels, [channel]: on }),
      }
    },
    {
      name: 'kv.settings',
      version: 2,
      scope: 'phone',
      read: fields({
        theme: oneOf(THEMES),
        locale: oneOf(LOCALES),
        soundChannels: object({ ui: boolean, social: boolean, game: boolean }),
      }),
      migrate: (stored) => stored,
      onRehydrate: (state) => applySettings(SETTINGS, state),
    },
  ),
)

systemDark?.addEventListener('change', () => {
  if (useSettingsStore.getState().theme === 'system') applyTheme('system')
})
