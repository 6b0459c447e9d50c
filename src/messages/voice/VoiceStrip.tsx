import { ArrowUp, ChevronLeft, Lock, Mic, SendHorizontal, Square, Trash2 } from 'lucide-react'
import type { Ref } from 'react'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useT } from '#/core/i18n/hooks'
import { VOICE_BARS } from '#/core/media/liveWave'
import type { MicTake } from '#/core/media/micRecorder'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { VoicePreview } from './VoicePreview'
import './voice.css'

/** Older sound fades towards the left. */
const BARS = Array.from({ length: VOICE_BARS }, (_, k) => ({
  opacity: Math.min(1, 0.22 + (k / VOICE_BARS) * 1.1),
  transform: 'scaleY(0.12)',
}))

interface VoiceStripProps {
  ref: Ref<HTMLDivElement>
  mode: 'holding' | 'locked' | 'preview'
  take: MicTake | null
  /** The microphone is still opening. */
  arming: boolean
  onDrop: () => void
  onReview: () => void
  onSend: () => void
}

/** Replaces the text field during a recording. It is the same in both writing directions, because the user slides a finger over it. */
export function VoiceStrip({ ref, mode, take, arming, onDrop, onReview, onSend }: VoiceStripProps) {
  const t = useT()
  const locale = useLocale()
  const holding = mode === 'holding'
  return (
    <div ref={ref} dir="ltr" data-mode={mode} data-arming={arming || undefined} className="voice-strip">
      {mode === 'preview' && take ? (
        <VoicePreview take={take} onDrop={onDrop} />
      ) : (
        <>
          {holding ? (
            <span className="voice-hint small">
              {!arming && <ChevronLeft size={16} className="shrink-0" />}
              {t(arming ? 'chat.voice.arming' : 'chat.voice.cancelHint')}
            </span>
          ) : (
            <PlainButton aria-label={t('chat.voice.drop')} className="voice-key text-danger" onClick={onDrop}>
              <Trash2 size={20} />
            </PlainButton>
          )}
          <span className="voice-live">
            <span data-bars="" aria-hidden="true">
              {BARS.map((style, k) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the bar
                <i key={k} style={style} />
              ))}
            </span>
            <b role="timer" data-clock="">
              {localizeDigits('0:00', locale)}
            </b>
          </span>
          <span className="voice-rail">
            {holding ? (
              <span aria-hidden="true" className="voice-lock">
                <Lock size={18} />
                <ArrowUp size={16} />
              </span>
            ) : (
              <PlainButton aria-label={t('chat.voice.review')} className="voice-stop" onClick={onReview}>
                <Square size={16} fill="currentColor" />
              </PlainButton>
            )}
          </span>
        </>
      )}
      <span className="voice-orb">
        {mode !== 'preview' && <span data-halo="" aria-hidden="true" />}
        {holding ? (
          <span className="voice-face">
            <Mic size={24} />
          </span>
        ) : (
          <PlainButton aria-label={t('msg.composer.send')} className="voice-face" onClick={onSend}>
            <SendHorizontal size={21} />
          </PlainButton>
        )}
      </span>
    </div>
  )
}
