import { Pause, Play, Trash2 } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useLocale, useT } from '#/core/i18n/hooks'
import { requestAudioFocus } from '#/core/media/audioFocus'
import type { MicTake } from '#/core/media/micRecorder'
import { resamplePeaks } from '#/core/media/resamplePeaks'
import { timerText } from '#/core/text/durations'
import { onBackground } from '#/lib/foreground'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Waveform } from '#/ui/kit/pictures/Waveform'

/** As many bars as fit on a small phone. */
const BARS = 24

/** Lets the user listen to a recording before sending it. */
export function VoicePreview({ take, onDrop }: { take: MicTake; onDrop: () => void }) {
  const t = useT()
  const locale = useLocale()
  const wave = useRef<HTMLSpanElement>(null)
  const audio = useRef<HTMLAudioElement>(null)
  const [playing, setPlaying] = useState(false)

  useEffect(() => {
    if (!playing) return
    let frame = 0
    const drawProgress = () => {
      const { currentTime = 0, duration = 0 } = audio.current ?? {}
      const length = Number.isFinite(duration) && duration > 0 ? duration : take.duration
      wave.current?.style.setProperty('--kv-wave-p', String(Math.min(1, currentTime / length)))
      frame = requestAnimationFrame(drawProgress)
    }
    drawProgress()
    return () => cancelAnimationFrame(frame)
  }, [playing, take])

  useEffect(() => onBackground(() => audio.current?.pause()), [])

  function togglePlayback(): void {
    if (playing) audio.current?.pause()
    else {
      requestAudioFocus(() => audio.current?.pause())
      audio.current?.play().catch(() => setPlaying(false))
    }
  }

  return (
    <>
      {/* biome-ignore lint/a11y/useMediaCaption: the person's own words */}
      <audio
        ref={audio}
        src={take.src}
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onEnded={() => {
          setPlaying(false)
          wave.current?.style.setProperty('--kv-wave-p', '0')
        }}
      />
      <PlainButton aria-label={t('chat.act.delete')} className="voice-key text-danger" onClick={onDrop}>
        <Trash2 size={20} />
      </PlainButton>
      <PlainButton
        aria-label={t(playing ? 'chat.voice.pause' : 'chat.voice.play')}
        className="voice-key text-brand"
        feel="select"
        onClick={togglePlayback}
      >
        {playing ? <Pause size={20} fill="currentColor" /> : <Play size={20} fill="currentColor" />}
      </PlainButton>
      <Waveform
        ref={wave}
        peaks={resamplePeaks(take.peaks, BARS).map((peak) => Math.max(0.12, peak))}
        className="pointer-events-none h-7 min-w-0 flex-1 overflow-hidden"
      />
      <span className="small px-2 text-ink-muted tabular-nums">{timerText(take.duration, locale)}</span>
    </>
  )
}
