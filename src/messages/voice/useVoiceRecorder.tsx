import { type PointerEvent, type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { hasOverlayOnCurrentLayer } from '#/core/device/backStack'
import { haptic } from '#/core/device/haptics'
import { usePermission } from '#/core/device/permissions'
import type { TextKey } from '#/core/i18n/translate'
import { requestAudioFocus } from '#/core/media/audioFocus'
import { createLiveWave } from '#/core/media/liveWave'
import type { MicTake } from '#/core/media/micRecorder'
import { useMicRecorder } from '#/core/media/useMicRecorder'
import { MINUTE } from '#/lib/time'
import { saveRecording, useDrafts } from '#/messages/draftsStore'
import type { ChatVoice } from '#/messages/records'
import { useWalletStore } from '#/rewards/walletStore'
import { useOverlayActivity } from '#/ui/interruptions/queue'
import { type HoldEnd, holdToSpeak, ignoreRelease } from './holdToSpeak'
import { MicPermissionSheet } from './MicPermissionSheet'
import { VoiceStrip } from './VoiceStrip'

const MAX_MS = MINUTE
const MAX_GOLD_MS = 300_000

interface VoiceRecorderOptions {
  /** The id of the conversation. Its recording is still in the preview when the user returns. */
  thread: number
  /** Receives a finished recording. False: it can't be sent now, and stays in the preview. */
  onVoice: (voice: ChatVoice) => boolean
  onNotice: (key: TextKey) => void
  /** Called when recording starts and ends. */
  onRecording: (on: boolean) => void
  /** Presses are ignored. */
  blocked: boolean
}

interface VoiceRecorder {
  /** The recorder is shown in place of the text field. */
  active: boolean
  press: (event: PointerEvent<HTMLElement>) => void
  /** Starts recording without holding the button, for keys and screen readers. */
  speak: () => void
  node: ReactNode
}

type Mode = 'idle' | 'holding' | 'locked' | 'preview'

/**
 * A button that records while it is held. Releasing it sends, sliding aside discards, and sliding up or a tap continues without the finger.
 */
export function useVoiceRecorder({ thread, onVoice, onNotice, onRecording, blocked }: VoiceRecorderOptions): VoiceRecorder {
  const isGold = useWalletStore(({ gold }) => gold)
  const permission = usePermission('microphone')
  const strip = useRef<HTMLDivElement>(null)
  const [wave] = useState(createLiveWave)
  const take = useDrafts(({ takes }) => takes[thread] ?? null)
  const setTake = (next: MicTake | null) => saveRecording(thread, next)
  const [mode, setMode] = useState<Mode>(take ? 'preview' : 'idle')
  const [isSheetOpen, setSheetOpen] = useState(false)
  /** The current mode, also between two renders. */
  const now = useRef(mode)
  const letGo = useRef<() => void>(undefined)
  const hasLeft = useRef(false)

  const go = (next: Mode) => {
    now.current = next
    setMode(next)
  }

  const mic = useMicRecorder({
    maxMs: isGold ? MAX_GOLD_MS : MAX_MS,
    onFrame: (level, elapsedMs) => wave.draw(strip.current, level, elapsedMs),
    onLimit: () => {
      haptic('warning')
      letGo.current?.()
      mic.stop('keep')
    },
    onTooShort: () => {
      go('idle')
      if (!hasLeft.current) onNotice('chat.voice.tooShort')
    },
    onDone: (done, how) => {
      letGo.current?.()
      if (how === 'keep') {
        haptic('select')
        setTake(done)
        return go('preview')
      }
      handOver(done)
    },
  })

  // Right after a start, a stored recording may arrive later than the conversation opens.
  const review = useEffectEvent(() => {
    if (now.current === 'idle') go('preview')
  })
  const hasTake = take !== null
  useEffect(() => {
    if (hasTake) review()
  }, [hasTake])

  const keep = useEffectEvent(() => mic.stop('keep'))
  // A layout effect ends before the recorder's own effect, which would discard the recording.
  useLayoutEffect(() => {
    hasLeft.current = false
    return () => {
      hasLeft.current = true
      keep()
    }
  }, [])

  function handOver(voice: MicTake): void {
    haptic('medium')
    const isTaken = onVoice(voice)
    setTake(isTaken ? null : voice)
    go(isTaken ? 'idle' : 'preview')
  }

  const isAudible = mic.phase === 'recording' || mic.phase === 'locked'
  useOverlayActivity(isAudible ? 'make' : null)
  const notify = useEffectEvent(onRecording)
  useEffect(() => {
    if (!isAudible) return
    notify(true)
    return () => notify(false)
  }, [isAudible])

  const follow = useEffectEvent((phase: typeof mic.phase) => {
    if (phase === 'asking' || phase === 'recording' || phase === 'locked') return
    // The preview stays open. Any other mode has ended without a recording.
    if (now.current !== 'preview') go('idle')
    if (phase === 'idle') return
    letGo.current?.()
    mic.dismiss()
    if (phase === 'blocked') setSheetOpen(true)
    else onNotice(`chat.voice.${phase}`)
  })
  useEffect(() => follow(mic.phase), [mic.phase])
  useEffect(() => () => letGo.current?.(), [])

  function begin(next: 'holding' | 'locked'): void {
    wave.reset()
    // Stops other sound, which the microphone would pick up. If other sound starts later, the recording stops and can be played.
    requestAudioFocus(() => mic.stop('keep'))
    go(next)
    void mic.start()
    if (next === 'locked') mic.lock()
  }

  function endHold(how: HoldEnd): void {
    if (now.current !== 'holding') return
    const isOpening = strip.current?.dataset.arming !== undefined
    if (how === 'locked' || (isOpening && how !== 'thrown')) {
      mic.lock()
      go('locked')
    } else if (how === 'send') mic.stop()
    else if (how === 'lost') mic.stop('keep')
    else {
      mic.cancel()
      go('idle')
      if (how === 'short') onNotice('chat.voice.tooShort')
    }
  }

  async function ask(): Promise<void> {
    haptic('select')
    const answer = await permission.request()
    if (hasLeft.current) return
    if (answer === 'granted') {
      haptic('success')
      begin('locked')
    } else if (answer === 'blocked') setSheetOpen(true)
    else onNotice(answer === 'unavailable' ? 'chat.voice.unavailable' : 'chat.voice.denied')
  }

  /** Whether recording can start now. If not, asks for the permission or explains how to get it. */
  function mayBegin(): boolean {
    if (permission.state === 'blocked') {
      haptic('warning')
      setSheetOpen(true)
    } else if (permission.state === 'prompt' || permission.state === 'denied') void ask()
    else return true
    return false
  }

  function press(event: PointerEvent<HTMLElement>): void {
    if (blocked || now.current !== 'idle') return
    ignoreRelease(event)
    if (!mayBegin()) event.preventDefault()
    else {
      haptic('medium')
      begin('holding')
      letGo.current = holdToSpeak(event, () => strip.current, endHold)
    }
  }

  function speak(): void {
    if (!blocked && now.current === 'idle' && mayBegin()) begin('locked')
  }

  function drop(): void {
    haptic('warning')
    if (take) URL.revokeObjectURL(take.src)
    setTake(null)
    mic.cancel()
    go('idle')
  }

  function send(): void {
    if (take) handOver(take)
    else mic.stop()
  }

  // The strip has replaced the button that had the focus.
  useEffect(() => {
    if (mode !== 'idle' && mode !== 'holding' && document.activeElement === document.body)
      strip.current?.querySelector<HTMLElement>('button.voice-face')?.focus({ preventScroll: true })
  }, [mode])
  const pressKey = useEffectEvent((event: KeyboardEvent) => {
    // Otherwise it closes what covers the conversation.
    if (event.key === 'Escape' && !event.defaultPrevented && !hasOverlayOnCurrentLayer()) drop()
  })
  useEffect(() => {
    if (mode === 'idle') return
    const listen = (event: KeyboardEvent) => pressKey(event)
    addEventListener('keydown', listen)
    return () => removeEventListener('keydown', listen)
  }, [mode])

  function closeSheet(): void {
    setSheetOpen(false)
    void permission.refresh()
  }

  return {
    active: mode !== 'idle',
    press,
    speak,
    node: (
      <>
        {mode !== 'idle' && (
          <VoiceStrip
            ref={strip}
            mode={mode}
            take={take}
            arming={mic.phase === 'asking'}
            onDrop={drop}
            onReview={() => mic.stop('keep')}
            onSend={send}
          />
        )}
        <MicPermissionSheet
          open={isSheetOpen}
          state="blocked"
          onClose={closeSheet}
          onReady={() => {
            closeSheet()
            begin('locked')
          }}
        />
      </>
    ),
  }
}
