import { Pause, Play } from 'lucide-react'
import { useLocale, useNum, usePick, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { SoundDisc } from '#/ui/kit/pictures/SoundDisc'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { SoundWave } from './SoundWave'
import type { SoundClip } from './soundsStore'
import { useSoundClip } from './useSoundClip'

interface SoundRowProps {
  sound: SoundClip
  onOpen: () => void
  /** Shows the author. Not needed in lists where all sounds have the same one. */
  author?: boolean
}

export function SoundRow({ sound, onOpen, author = true }: SoundRowProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const pick = usePick()
  const { playing, making, toggle } = useSoundClip(sound)
  const details = [
    author && (sound.author ? sound.author.name : t('sounds.byApp')),
    timerText(Math.round(sound.duration), locale),
    sound.uses > 0 && t('sounds.uses', { n: num(sound.uses) }),
  ]

  return (
    <div className="flex min-h-19 items-center gap-3 px-3 py-2">
      <PlainButton aria-label={t(playing ? 'sounds.pause' : 'sounds.play')} className="relative shrink-0 rounded-full" onClick={toggle}>
        <SoundDisc cover={sound.cover} seed={sound.id} size="sm" playing={playing} />
        <span className="absolute inset-0 grid place-items-center text-white">
          {making ? <Spinner size={18} /> : playing ? <Pause size={16} fill="currentColor" /> : <Play size={16} fill="currentColor" />}
        </span>
      </PlainButton>
      <PlainButton className="min-w-0 flex-1 text-start" onClick={onOpen}>
        <span {...langAndDir(pick(sound.title))} className="h3 block w-fit max-w-full truncate">
          {pick(sound.title)}
        </span>
        <span className="tiny block truncate text-ink-muted">{details.filter(Boolean).join(' · ')}</span>
        <SoundWave sound={sound} playing={playing} className="mt-1 h-4" />
      </PlainButton>
    </div>
  )
}
