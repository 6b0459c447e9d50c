import { create } from 'zustand'
import { setHapticsEnabled } from '#/core/device/haptics'
import { applySystemBars } from '#/core/device/systemBars'
import { kept } from '#/lib/keptStore'
import { oneOf, shaped } from '#/lib/shapes'
import { getLocale, LOCALES, type Locale, setLocale } from '#/ui/i18n/locale'
import { type SoundCategory, setSoundCategory, setSoundEnabled, setSoundVolume } from '#/ui/sound/engine'
import { entriesOf, type SettingRows } from './settingRow'

export const THEMES = ['light', 'dark', 'system'] as const
export type Theme = (typeof THEMES)[number]

interface Settings {
  theme: Theme
  locale: Locale
  sound: boolean
  /** 0 to 1. */
  soundVolume: number
  soundChannels: Record<SoundCategory, boolean>
  haptics: boolean
}

const look = entriesOf('/settings/look', 'settings.look.title')
const sounds = entriesOf('/settings/sound', 'sound.title')

export const SETTINGS: SettingRows<Settings> = {
  theme: { server: 'theme', choices: THEMES, search: [look('theme', 'me.theme', 'search.h.theme')] },
  locale: { server: 'locale', choices: LOCALES, search: [look('lang', 'me.lang', 'search.h.lang')] },
  sound: { server: null, search: [entriesOf('/settings/sound', 'settings.look.title')('sound', 'sound.title', 'search.h.sound')] },
  soundVolume: { server: null, search: [] },
  soundChannels: {
    server: null,
    search: [
      sounds('sound-ui', 'sound.ui', 'search.h.soundUi'),
      sounds('sound-social', 'sound.social', 'search.h.soundSocial'),
      sounds('sound-game', 'sound.game', 'search.h.soundGame'),
    ],
  },
  haptics: { server: null, search: [look('haptics', 'look.haptics', 'search.h.haptics')] },
}

interface SettingsState extends Settings {
  setTheme: (theme: Theme) => void
  setLocale: (locale: Locale) => void
  setSound: (on: boolean) => void
  setSoundVolume: (volume: number) => void
  setSoundChannel: (channel: SoundCategory, on: boolean) => void
  setHaptics: (on: boolean) => void
}

const systemDark = typeof matchMedia === 'undefined' ? null : matchMedia('(prefers-color-scheme: dark)')

export function applyTheme(theme: Theme): void {
  const dark = theme === 'dark' || (theme === 'system' && !!systemDark?.matches)
  if (typeof document !== 'undefined') document.documentElement.dataset.theme = dark ? 'dark' : 'light'
  applySystemBars(dark)
}

function applyAll({ theme, locale, sound, soundVolume, soundChannels, haptics }: Settings): void {
  applyTheme(theme)
  setLocale(locale)
  setSoundEnabled(sound)
  setSoundVolume(soundVolume)
  for (const [channel, on] of Object.entries(soundChannels)) setSoundCategory(channel as SoundCategory, on)
  setHapticsEnabled(haptics)
}

/** The app's own settings. Each is applied to its engine at once, and again at the next start before anything is drawn. */
export const useSettingsStore = create<SettingsState>()(
  kept(
    (set) => ({
      theme: 'light',
      locale: getLocale(),
      sound: true,
      soundVolume: 1,
      soundChannels: { ui: true, social: true, game: true },
      haptics: true,
      setTheme: (theme) => {
        applyTheme(theme)
        set({ theme })
      },
      setLocale: (locale) => {
        setLocale(locale)
        set({ locale })
      },
      setSound: (sound) => {
        setSoundEnabled(sound)
        set({ sound })
      },
      setSoundVolume: (wanted) => {
        const soundVolume = Math.min(1, Math.max(0, wanted))
        setSoundVolume(soundVolume)
        set({ soundVolume })
      },
      setSoundChannel: (channel, on) => {
        setSoundCategory(channel, on)
        set(({ soundChannels }) => ({ soundChannels: { ...soundChannels, [channel]: on } }))
      },
      setHaptics: (haptics) => {
        setHapticsEnabled(haptics)
        set({ haptics })
      },
    }),
    {
      name: 'kv.settings',
      version: 2,
      whose: 'phone',
      read: shaped({ theme: oneOf(THEMES), locale: oneOf(LOCALES) }),
      migrate: (stored) => stored,
      onRead: applyAll,
    },
  ),
)

systemDark?.addEventListener('change', () => {
  if (useSettingsStore.getState().theme === 'system') applyTheme('system')
})
