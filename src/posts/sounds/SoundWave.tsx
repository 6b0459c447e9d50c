import { useEffect, useRef } from 'react'
import { useLoad } from '#/core/net/reading/useLoad'
import { clamp } from '#/lib/clamp'
import { Waveform } from '#/ui/kit/pictures/Waveform'
import { soundPlayer } from './soundPlayer'
import { queueLoopRendering, type SoundClip } from './soundsStore'
import { waveformPeaks } from './waveform'

interface SoundWaveProps {
  sound: SoundClip
  playing: boolean
  className?: string
}

/** The waveform of a sound and its playback position. */
export function SoundWave({ sound: { id, src, start, end }, playing, className }: SoundWaveProps) {
  const wave = useRef<HTMLSpanElement>(null)
  const { data: peaks } = useLoad(src && (() => waveformPeaks(src)), [src])
  useEffect(() => (src ? undefined : queueLoopRendering(id)), [id, src])
  useEffect(() => {
    const { el } = soundPlayer
    const style = wave.current!.style
    if (!playing || !el) return
    const updateProgress = () => {
      style.setProperty('--kv-wave-p', String(clamp((el.currentTime - start) / Math.max(0.01, end - start), 0, 1)))
    }
    updateProgress()
    el.addEventListener('timeupdate', updateProgress)
    return () => {
      el.removeEventListener('timeupdate', updateProgress)
      style.setProperty('--kv-wave-p', '0')
    }
  }, [playing, start, end])
  return <Waveform ref={wave} peaks={peaks} className={className} />
}
