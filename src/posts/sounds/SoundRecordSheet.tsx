import { Mic, Pause, Play, Square } from 'lucide-react'
import { useRef, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { useLocale, useT } from '#/core/i18n/hooks'
import { requestAudioFocus } from '#/core/media/audioFocus'
import type { MicTake } from '#/core/media/micRecorder'
import { useMicRecorder } from '#/core/media/useMicRecorder'
import { timerText } from '#/core/text/durations'
import { Button } from '#/ui/kit/buttons/Button'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { SoundDisc } from '#/ui/kit/pictures/SoundDisc'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { soundPlayer, useSoundPlaying } from './soundPlayer'
import { type SoundClip, useSoundsStore } from './soundsStore'
import { setSoundPeaks } from './waveform'

const MAX_MS = 30_000
const PREVIEW = 'record:preview'
const ERRORS = {
  denied: 'sounds.record.denied',
  blocked: 'sounds.record.blocked',
  unavailable: 'sounds.record.unavailable',
  unsupported: 'sounds.record.unsupported',
} as const

interface SoundRecordSheetProps {
  open: boolean
  onClose: () => void
  onSaved: (sound: SoundClip) => void
}

/** Records a sound with the microphone. */
export function SoundRecordSheet({ open, onClose, onSaved }: SoundRecordSheetProps) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('sounds.record.title')}>
      <Recorder onSaved={onSaved} />
    </Sheet>
  )
}

function Recorder({ onSaved }: Pick<SoundRecordSheetProps, 'onSaved'>) {
  const t = useT()
  const locale = useLocale()
  const me = useMePerson()
  const disc = useRef<HTMLSpanElement>(null)
  const [seconds, setSeconds] = useState(0)
  const [take, setTake] = useState<MicTake | null>(null)
  const playing = useSoundPlaying(PREVIEW)
  const recorder = useMicRecorder({
    maxMs: MAX_MS,
    onFrame: (level, elapsed) => {
      disc.current?.style.setProperty('transform', `scale(${1 + 0.22 * level})`)
      setSeconds(Math.floor(elapsed / 1000))
    },
    onDone: (made) => {
      disc.current?.style.removeProperty('transform')
      setSoundPeaks(made.src, made.peaks)
      setTake(made)
    },
  })
  const { phase } = recorder
  const running = phase === 'asking' || phase === 'recording' || phase === 'locked'

  function startRecording(): void {
    // Otherwise the microphone would record the playing sound.
    soundPlayer.stop()
    requestAudioFocus(() => recorder.stop())
    void recorder.start()
  }

  function saveSound(): void {
    if (!take) return
    haptic('success')
    soundPlayer.stop()
    const { src, duration } = take
    onSaved(
      useSoundsStore.getState().add({ title: t('sounds.record.defaultTitle'), author: me, src, start: 0, end: duration, origin: 'mic' }),
    )
  }

  return (
    <div className="flex flex-col items-center gap-5 pt-2">
      <span ref={disc}>
        <SoundDisc seed="mic" size="lg" playing={running || playing} />
      </span>
      <span className="h1 tabular-nums">{timerText(Math.round(take?.duration ?? seconds), locale)}</span>
      {take ? (
        <>
          <Button
            variant="ghost"
            icon={playing ? <Pause size={18} fill="currentColor" /> : <Play size={18} fill="currentColor" />}
            onClick={() => {
              haptic('select')
              soundPlayer.toggle({ id: PREVIEW, src: take.src, start: 0, end: take.duration })
            }}
          >
            {t(playing ? 'sounds.pause' : 'sounds.record.preview')}
          </Button>
          <Button variant="primary" size="lg" block onClick={saveSound}>
            {t('sounds.useIt')}
          </Button>
        </>
      ) : (
        <RoundButton
          size="lg"
          look="filled"
          tone={running ? 'danger' : 'brand'}
          label={t(running ? 'sounds.record.stop' : 'sounds.record.start')}
          onClick={() => (running ? recorder.stop('keep') : startRecording())}
        >
          {running ? <Square size={22} fill="currentColor" /> : <Mic size={26} />}
        </RoundButton>
      )}
      {phase in ERRORS && (
        <p role="alert" className="text-center text-danger">
          {t(ERRORS[phase as keyof typeof ERRORS])}
        </p>
      )}
    </div>
  )
}
