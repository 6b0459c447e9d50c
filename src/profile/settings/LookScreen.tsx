import { Moon, Smartphone, Sun, SunMoon, Vibrate, Volume2, VolumeX, Zap } from 'lucide-react'
import type { ReactNode } from 'react'
import { type Theme, useSettingsStore } from '#/account/settingsStore'
import { setPerfMode, usePerfMode } from '#/core/device/perfMode'
import { useNum, useT } from '#/core/i18n/hooks'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useNavigate } from '#/ui/navigation/useNavigate'

const ICON_SIZE = 19
const THEMES: Record<Theme, ReactNode> = { light: <Sun size={16} />, dark: <Moon size={16} />, system: <SunMoon size={16} /> }
const LANGUAGES = [
  { value: 'fa', label: 'فارسی' },
  { value: 'en', label: 'English' },
] as const

/** Theme, language, haptics and motion. */
export function LookScreen() {
  const t = useT()
  const { theme, locale, haptics, setTheme, setLocale, setHaptics } = useSettingsStore()
  const isLite = usePerfMode() === 'lite'
  return (
    <Screen ref={useScrollRestoration()} title={t('settings.look.title')}>
      <Choice id="theme" title={t('me.theme')}>
        <Segmented
          label={t('me.theme')}
          value={theme}
          onChange={setTheme}
          options={(['light', 'dark', 'system'] as const).map((value) => ({
            value,
            label: t(`me.theme.${value}`),
            icon: THEMES[value],
          }))}
        />
      </Choice>
      <Choice id="lang" title={t('me.lang')}>
        <Segmented label={t('me.lang')} value={locale} onChange={setLocale} options={LANGUAGES} />
      </Choice>
      <ListGroup title={t('look.feel')} hint={t('look.motion.foot')}>
        <SoundRow />
        <ListRow
          id="haptics"
          icon={<Vibrate size={ICON_SIZE} />}
          title={t('look.haptics')}
          wrap
          hint={t('look.haptics.hint')}
          checked={haptics}
          onChange={setHaptics}
        />
        <ListRow
          id="motion"
          icon={isLite ? <Smartphone size={ICON_SIZE} /> : <Zap size={ICON_SIZE} />}
          tone={isLite ? 'warning' : 'brand'}
          title={t('look.motion')}
          wrap
          hint={t('look.motion.hint')}
          checked={isLite}
          onChange={(on) => setPerfMode(on ? 'lite' : 'full')}
        />
      </ListGroup>
    </Screen>
  )
}

const Choice = ({ id, title, children }: { id: string; title: string; children: ReactNode }) => (
  <section data-row={id} className="kv-focusable rounded-card">
    <h2 className="small px-1 pb-2 font-bold text-ink-muted">{title}</h2>
    {children}
  </section>
)

function SoundRow() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { sound, soundChannels } = useSettingsStore()
  const channels = Object.values(soundChannels)
  const on = channels.filter(Boolean).length
  const hint = !sound
    ? t('look.sound.off')
    : on === channels.length
      ? t('look.sound.all')
      : t('look.sound.some', { n: num(on), all: num(channels.length) })
  return (
    <ListRow
      id="sound"
      icon={sound ? <Volume2 size={ICON_SIZE} /> : <VolumeX size={ICON_SIZE} />}
      tone={sound ? 'brand' : 'warning'}
      title={t('look.sound')}
      wrap
      hint={hint}
      onClick={() => navigate('/settings/sound')}
    />
  )
}
