import { type PointerEvent, type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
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
import { hasOverlayOnCurrentLayer } from '#/ui/navigation/backStack'
import { useOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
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
  /** Runs before each recording. False: it couldn't be sent, and the user has been told why. */
  mayStart: () => boolean
}

interface VoiceRecorder {
  /** The recorder is shown in place of the text field. */
  active: boolean
  handlePointerDown: (event: PointerEvent<HTMLElement>) => void
  /** Starts recording without holding the button, for keys and screen readers. */
  recordHandsFree: () => void
  node: ReactNode
}

type Mode = 'idle' | 'holding' | 'locked' | 'preview'

/**
 * A button that records while it is held. Releasing it sends, sliding aside discards, and sliding up or a tap continues without the finger.
 */
export function useVoiceRecorder({ thread, onVoice, onNotice, onRecording, blocked, mayStart }: VoiceRecorderOptions): VoiceRecorder {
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

  const changeMode = (next: Mode) => {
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
      onNotice('chat.voice.full')
    },
    onTooShort: () => {
      changeMode('idle')
      if (!hasLeft.current) onNotice('chat.voice.tooShort')
    },
    onDone: (done, how) => {
      letGo.current?.()
      if (how === 'keep') {
        haptic('select')
        setTake(done)
        return changeMode('preview')
      }
      sendTake(done)
    },
  })

  // Right after a start, a stored recording may arrive later than the conversation opens.
  const showPreview = useEffectEvent(() => {
    if (now.current === 'idle') changeMode('preview')
  })
  const hasTake = take !== null
  useEffect(() => {
    if (hasTake) showPreview()
  }, [hasTake])

  const stopAndKeep = useEffectEvent(() => mic.stop('keep'))
  // A layout effect ends before the recorder's own effect, which would discard the recording.
  useLayoutEffect(() => {
    hasLeft.current = false
    return () => {
      hasLeft.current = true
      stopAndKeep()
    }
  }, [])

  function sendTake(voice: MicTake): void {
    haptic('medium')
    const isTaken = onVoice(voice)
    setTake(isTaken ? null : voice)
    changeMode(isTaken ? 'idle' : 'preview')
  }

  const isAudible = mic.phase === 'recording' || mic.phase === 'locked'
  useOverlayActivity(isAudible ? 'make' : null)
  const notify = useEffectEvent(onRecording)
  useEffect(() => {
    if (!isAudible) return
    notify(true)
    // If the screen turned itself off, the app would lose the microphone.
    const lock = navigator.wakeLock?.request('screen').catch(() => null)
    return () => {
      notify(false)
      void lock?.then((held) => held?.release())
    }
  }, [isAudible])

  const handlePhase = useEffectEvent((phase: typeof mic.phase) => {
    if (phase === 'asking' || phase === 'recording' || phase === 'locked') return
    // The preview stays open. Any other mode has ended without a recording.
    if (now.current !== 'preview') changeMode('idle')
    if (phase === 'idle') return
    letGo.current?.()
    mic.dismiss()
    if (phase === 'blocked') setSheetOpen(true)
    else onNotice(`chat.voice.${phase}`)
  })
  useEffect(() => handlePhase(mic.phase), [mic.phase])
  useEffect(() => () => letGo.current?.(), [])

  function startRecording(next: 'holding' | 'locked'): void {
    wave.reset()
    // Stops other sound, which the microphone would pick up. If other sound starts later, the recording stops and can be played.
    requestAudioFocus(() => mic.stop('keep'))
    changeMode(next)
    void mic.start()
    if (next === 'locked') mic.lock()
  }

  function endHold(how: HoldEnd): void {
    if (now.current !== 'holding') return
    const isOpening = strip.current?.dataset.arming !== undefined
    if (how === 'locked' || (isOpening && how !== 'thrown')) {
      mic.lock()
      changeMode('locked')
    } else if (how === 'send') mic.stop()
    else if (how === 'lost') mic.stop('keep')
    else {
      mic.cancel()
      changeMode('idle')
      if (how === 'short') onNotice('chat.voice.tooShort')
    }
  }

  async function requestMicrophone(): Promise<void> {
    haptic('select')
    const answer = await permission.request()
    if (hasLeft.current) return
    if (answer === 'granted') {
      haptic('success')
      startRecording('locked')
    } else if (answer === 'blocked') setSheetOpen(true)
    else onNotice(answer === 'unavailable' ? 'chat.voice.unavailable' : 'chat.voice.denied')
  }

  /** Whether recording can start now. If not, asks for the permission or explains how to get it. */
  function ensureMicrophoneAccess(): boolean {
    if (permission.state === 'blocked') {
      haptic('warning')
      setSheetOpen(true)
    } else if (permission.state === 'prompt' || permission.state === 'denied') void requestMicrophone()
    else return true
    return false
  }

  function handlePointerDown(event: PointerEvent<HTMLElement>): void {
    if (blocked || now.current !== 'idle') return
    ignoreRelease(event)
    if (!mayStart() || !ensureMicrophoneAccess()) event.preventDefault()
    else {
      haptic('medium')
      startRecording('holding')
      letGo.current = holdToSpeak(event, () => strip.current, endHold)
    }
  }

  function recordHandsFree(): void {
    if (!blocked && now.current === 'idle' && mayStart() && ensureMicrophoneAccess()) startRecording('locked')
  }

  function discardTake(): void {
    haptic('warning')
    if (take) URL.revokeObjectURL(take.src)
    setTake(null)
    mic.cancel()
    changeMode('idle')
  }

  function sendRecording(): void {
    if (take) sendTake(take)
    else mic.stop()
  }

  // The strip has replaced the button that had the focus.
  useEffect(() => {
    if (mode !== 'idle' && mode !== 'holding' && document.activeElement === document.body)
      strip.current?.querySelector<HTMLElement>('button.voice-face')?.focus({ preventScroll: true })
  }, [mode])
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // Otherwise it closes what covers the conversation.
    if (event.key === 'Escape' && !event.defaultPrevented && !hasOverlayOnCurrentLayer()) discardTake()
  })
  useEffect(() => {
    if (mode === 'idle') return
    const handleWindowKey = (event: KeyboardEvent) => handleKeyDown(event)
    addEventListener('keydown', handleWindowKey)
    return () => removeEventListener('keydown', handleWindowKey)
  }, [mode])

  function closeSheet(): void {
    setSheetOpen(false)
    void permission.refresh()
  }

  return {
    active: mode !== 'idle',
    handlePointerDown,
    recordHandsFree,
    node: (
      <>
        {mode !== 'idle' && (
          <VoiceStrip
            ref={strip}
            mode={mode}
            take={take}
            arming={mic.phase === 'asking'}
            onDrop={discardTake}
            onReview={() => mic.stop('keep')}
            onSend={sendRecording}
          />
        )}
        <MicPermissionSheet
          open={isSheetOpen}
          state="blocked"
          onClose={closeSheet}
          onReady={() => {
            closeSheet()
            startRecording('locked')
          }}
        />
      </>
    ),
  }
}
