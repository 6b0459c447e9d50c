import { Pause, Play } from 'lucide-react'
import { useEffect } from 'react'
import { haptic } from '#/core/device/haptics'
import { useLocale, useNum, usePick, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { SoundDisc } from '#/ui/kit/pictures/SoundDisc'
import { Screen } from '#/ui/kit/screens/Screen'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { SoundsPage } from './SoundsPage'
import { SoundWave } from './SoundWave'
import { soundPlayer } from './soundPlayer'
import { type SoundClip, useSoundsStore } from './soundsStore'
import { useSoundClip } from './useSoundClip'

/** The page of one sound. If this phone doesn't know the sound, it shows the list of all sounds instead. */
export function SoundPage({ id }: { id: string }) {
  const sound = useSoundsStore(({ byId }) => (Object.hasOwn(byId, id) ? byId[id] : undefined))
  return sound ? <Sound sound={sound} /> : <SoundsPage />
}

function Sound({ sound }: { sound: SoundClip }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const pick = usePick()
  const navigate = useNavigate()
  const { playing, making, toggle } = useSoundClip(sound)
  const { id, title, author, duration, cover, uses, wave } = sound
  useEffect(() => () => soundPlayer.stop(), [])

  return (
    <Screen
      footer={
        <Button
          variant="primary"
          size="lg"
          block
          onClick={() => {
            haptic('medium')
            navigate(`/post/new?sound=${encodeURIComponent(id)}`)
          }}
        >
          {t('sounds.useIt')}
        </Button>
      }
    >
      <div className="flex flex-col items-center gap-6 pt-4 text-center">
        <PlainButton
          aria-label={t(playing ? 'sounds.pause' : 'sounds.play')}
          className="relative grid place-items-center rounded-full transition-transform active:scale-96"
          onClick={toggle}
        >
          <SoundDisc cover={cover} seed={id} size="lg" playing={playing} />
          <span className="over-photo absolute grid size-16 place-items-center rounded-full">
            {making ? (
              <Spinner size={24} />
            ) : playing ? (
              <Pause size={26} fill="currentColor" />
            ) : (
              <Play size={26} fill="currentColor" className="translate-x-0.5" />
            )}
          </span>
        </PlainButton>
        <div className="flex flex-col gap-1">
          <h1 className="h1">{pick(title)}</h1>
          <p className="text-ink-muted">
            {[author ? author.name : t('sounds.byApp'), timerText(Math.round(duration), locale)].join(' · ')}
          </p>
        </div>
        <SoundWave sound={sound} playing={playing} className="h-12 w-full max-w-80" />
        {uses > 0 && (
          <p className="small flex items-center gap-2 text-ink-muted">
            <AvatarGroup items={wave.map(({ photos, fallback }) => ({ src: photos[0], fallback }))} size={28} />
            {t('sounds.uses', { n: num(uses) })}
          </p>
        )}
      </div>
    </Screen>
  )
}
