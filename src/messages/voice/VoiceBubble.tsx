import { Pause, Play, RotateCw, X } from 'lucide-react'
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useDir, useLocale, useNum, useT } from '#/core/i18n/hooks'
import { clamp } from '#/lib/clamp'
import { nextVoiceRate, useChatSettingsStore } from '#/messages/chatSettingsStore'
import type { ChatVoice } from '#/messages/records'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Waveform } from '#/ui/kit/pictures/Waveform'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { seekVoice, subscribeVoiceProgress, toggleVoice } from './voicePlayer'
import { useVoicePlayerStore } from './voicePlayerStore'
import { voiceTimeText } from './voiceTimeText'
import './voice.css'

const DRAG_FROM_PX = 6

interface VoiceBubbleProps {
  voice: ChatVoice
  mine: boolean
  /** Id of the message. */
  id: string
  threadId: number
}

/** A voice note in its message. It shows the state of the one shared player. */
export function VoiceBubble({ voice, mine, id, threadId }: VoiceBubbleProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const { src, duration, peaks, played } = voice
  const isCurrent = useVoicePlayerStore((player) => player.id === id)
  const playing = useVoicePlayerStore((player) => player.id === id && player.playing)
  const waiting = useVoicePlayerStore((player) => player.id === id && player.waiting)
  const at = useVoicePlayerStore((player) => (player.id === id ? player.at : 0))
  const loaded = useVoicePlayerStore((player) => (player.id === id ? player.loaded : null))
  const failed = useVoicePlayerStore((player) => player.failed === id)
  const rate = useChatSettingsStore((settings) => settings.voiceRate)
  const wave = useRef<HTMLSpanElement>(null)
  /** The second to which the user has dragged a note that isn't playing. */
  const [sought, setSought] = useState<number | null>(null)
  const note = { id, threadId, src, duration }
  const dir = useDir()

  useEffect(() => subscribeVoiceProgress(id, (share) => wave.current?.style.setProperty('--kv-wave-p', share.toFixed(4))), [id])

  function startSeek(event: PointerEvent<HTMLElement>): void {
    const row = event.currentTarget
    const { left, width } = row.getBoundingClientRect()
    const { pointerId, clientX: startX } = event
    const listeners = new AbortController()
    const { signal } = listeners
    let moves = false
    const listenTo = (name: 'pointermove' | 'pointerup' | 'pointercancel', listener: (event: globalThis.PointerEvent) => void) =>
      addEventListener(name, (happened) => happened.pointerId === pointerId && listener(happened), { signal })
    listenTo('pointermove', ({ clientX }) => {
      if (!moves && Math.abs(clientX - startX) < DRAG_FROM_PX) return
      if (!moves) {
        moves = true
        row.setPointerCapture(pointerId)
        haptic('select')
      }
      const fromLeft = clamp((clientX - left) / width, 0, 1)
      const share = dir === 'rtl' ? 1 - fromLeft : fromLeft
      seekVoice(note, share)
      if (!isCurrent) setSought(Math.floor(share * duration))
    })
    listenTo('pointerup', () => listeners.abort())
    listenTo('pointercancel', () => listeners.abort())
  }

  const isShown = isCurrent && (playing || waiting || at > 0)
  const heights = peaks.map((peak) => Math.max(0.09, peak))
  const accent = mine ? 'currentcolor' : 'var(--kv-brand)'
  return (
    <div dir={dir} data-playing={playing || undefined} className={cn('voice-note', mine && 'is-own')}>
      <PlainButton
        data-claims="tap"
        aria-label={t(playing ? 'chat.voice.pause' : 'chat.voice.play')}
        className="voice-play"
        onClick={() => {
          setSought(null)
          toggleVoice(note)
        }}
      >
        {loaded !== null && <Ring share={loaded} />}
        <PlayFace loading={loaded !== null} waiting={waiting} playing={playing} failed={failed} />
      </PlainButton>
      <div className="min-w-0 flex-1">
        <div data-claims="drag" className="relative h-6.5 touch-pan-y *:pointer-events-none" onPointerDown={startSeek}>
          {loaded !== null && (
            <Waveform
              peaks={heights}
              tone="transparent"
              fill={accent}
              className={cn('voice-coming absolute inset-0 h-6.5', loaded < 0 && 'is-endless')}
              style={{ '--kv-wave-p': loaded < 0 ? 1 : loaded } as React.CSSProperties}
            />
          )}
          <Waveform ref={wave} peaks={heights} fill={accent} className="h-6.5" />
        </div>
        <span className="mt-1 flex items-center gap-1.5 text-[10px] tabular-nums opacity-85">
          {voiceTimeText(isShown ? at : (sought ?? duration), locale)}
          {!mine && !played && <i className="size-1.5 rounded-full bg-love" />}
        </span>
      </div>
      <PlainButton
        data-claims="tap"
        aria-label={`${num(rate)}x`}
        className="voice-rate hit"
        feel="select"
        onClick={() => useChatSettingsStore.getState().set({ voiceRate: nextVoiceRate(rate) })}
      >
        {num(rate)}×
      </PlainButton>
    </div>
  )
}

interface PlayFaceProps {
  /** It is loading. A tap cancels that. */
  loading?: boolean
  waiting: boolean
  playing: boolean
  failed?: boolean
}

export function PlayFace({ loading, waiting, playing, failed }: PlayFaceProps) {
  if (loading) return <X size={20} />
  if (waiting) return <Spinner size={18} />
  if (playing) return <Pause size={20} fill="currentColor" />
  return failed ? <RotateCw size={19} /> : <Play size={20} fill="currentColor" />
}

/** Shows how much of the note has been loaded. */
const Ring = ({ share }: { share: number }) => (
  <svg aria-hidden="true" viewBox="0 0 44 44" className={cn('voice-ring', share < 0 && 'is-endless')}>
    <circle cx="22" cy="22" r="20.5" pathLength="1" strokeDasharray="1" strokeDashoffset={share < 0 ? 0.7 : 1 - share} />
  </svg>
)
