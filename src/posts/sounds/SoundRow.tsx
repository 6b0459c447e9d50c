import { Pause, Play } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { SoundDisc } from '#/ui/kit/SoundDisc'
import { Spinner } from '#/ui/kit/Spinner'
import { Waveform } from '#/ui/kit/Waveform'
import { clipLength } from '../feed/clipLength'
import { soundPlayer, useSoundPlaying } from './soundPlayer'
import { type SoundClip, useSoundsStore } from './soundsStore'
import { waveformPeaks } from './waveform'

interface SoundRowProps {
  sound: SoundClip
  /** Begins a post with it. */
  onUse: () => void
  /** Says who made it, where not all of a list are by the same. */
  author?: boolean
}

/** A sound to listen to, and to post with. */
export function SoundRow({ sound, onUse, author = true }: SoundRowProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const playing = useSoundPlaying(sound.id)
  const [making, setMaking] = useState(false)
  const told = [
    author && (sound.author ? pick(sound.author.name) : t('sounds.byApp')),
    clipLength(Math.round(sound.duration), num),
    sound.uses > 0 && t('sounds.uses', { n: num(sound.uses) }),
  ]

  async function toggle(): Promise<void> {
    haptic('select')
    if (playing) return soundPlayer.pause()
    setMaking(!sound.src)
    const made = await useSoundsStore
      .getState()
      .ensure(sound.id)
      .then(() => useSoundsStore.getState().byId[sound.id])
      .catch(() => null)
    setMaking(false)
    if (made?.src) soundPlayer.play(made)
    else haptic('error')
  }

  return (
    <div className="flex min-h-19 items-center gap-3 px-3 py-2">
      <button
        type="button"
        aria-label={t(playing ? 'sounds.pause' : 'sounds.play')}
        className="relative shrink-0 rounded-full"
        onClick={toggle}
      >
        <SoundDisc cover={sound.cover} seed={sound.id} size="sm" playing={playing} />
        <span className="absolute inset-0 grid place-items-center text-white">
          {making ? <Spinner size={18} /> : playing ? <Pause size={16} fill="currentColor" /> : <Play size={16} fill="currentColor" />}
        </span>
      </button>
      <button type="button" aria-label={`${t('sounds.useIt')}: ${pick(sound.title)}`} className="min-w-0 flex-1 text-start" onClick={onUse}>
        <span className="h3 block truncate">{pick(sound.title)}</span>
        <span className="tiny block truncate text-ink-muted">{told.filter(Boolean).join(' · ')}</span>
        <SoundWave sound={sound} playing={playing} />
      </button>
    </div>
  )
}

function SoundWave({ sound: { src, start, end }, playing }: { sound: SoundClip; playing: boolean }) {
  const wave = useRef<HTMLSpanElement>(null)
  const [peaks, setPeaks] = useState<readonly number[] | null>()
  useEffect(() => {
    if (!src) return
    let left = false
    void waveformPeaks(src).then((found) => left || setPeaks(found))
    return () => {
      left = true
    }
  }, [src])
  useEffect(() => {
    const { el } = soundPlayer
    const style = wave.current!.style
    if (!playing || !el) return
    const follow = () => {
      style.setProperty('--kv-wave-p', String(Math.min(1, Math.max(0, (el.currentTime - start) / Math.max(0.01, end - start)))))
    }
    follow()
    el.addEventListener('timeupdate', follow)
    return () => {
      el.removeEventListener('timeupdate', follow)
      style.setProperty('--kv-wave-p', '0')
    }
  }, [playing, start, end])
  return <Waveform ref={wave} peaks={peaks} className="mt-1 h-4" />
}
