import { checkPermission, mediaErrorToPermission } from '#/core/device/permissions'
import { isInBackground, onBackground } from '#/lib/foreground'
import { type LevelMeter, openLevelMeter } from './levelMeter'
import { resamplePeaks } from './resamplePeaks'

export const MAX_RECORD_MS = 120_000
export const MIN_TAKE_MS = 700
const BARS = 44
const BITS_PER_SECOND = 24_000
const SMALLEST_TYPE = 'audio/webm;codecs=opus'

/** `locked`: recording continues without a touch. The last four are errors that show until they are dismissed. */
export type MicPhase = 'idle' | 'asking' | 'recording' | 'locked' | 'unsupported' | 'denied' | 'blocked' | 'unavailable'

/** `keep`: the user can listen before sending. */
type StopMode = 'send' | 'keep'

export interface MicTake {
  /** An object URL, which the caller must revoke. */
  src: string
  blob: Blob
  /** In seconds. */
  duration: number
  /** 44 bars from 0.08 to 1. */
  peaks: number[]
}

export interface MicRecorderOptions {
  /** Called on every frame with the volume from 0 to 1 and the elapsed time. */
  onFrame: (level: number, elapsedMs: number) => void
  onDone: (take: MicTake, mode: StopMode) => void
  onTooShort?: () => void
  maxMs?: number
  /** Called at the maximum length. Without it, the recording ends there. */
  onLimit?: () => void
}

/** Ends a recording: with a mode it is delivered, without one it is discarded. */
type End = (mode: StopMode | null) => void

const isAudible = (phase: MicPhase) => phase === 'recording' || phase === 'locked'

async function phaseAfterError(error: unknown): Promise<MicPhase> {
  const answer = mediaErrorToPermission(error)
  if (answer === 'unavailable') return 'unavailable'
  if (answer !== 'denied' && answer !== 'blocked') return 'denied'
  return (await checkPermission('microphone')) === 'granted' ? 'unavailable' : answer
}

const stopTracks = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop()
}

/**
 * Records from the microphone, one take at a time. Recording ends when the app goes to the background. `options` returns the current
 * options.
 */
export function createMicRecorder(options: () => MicRecorderOptions, onPhase: (phase: MicPhase) => void) {
  let phase: MicPhase = 'idle'
  let end: End | null = null
  /** The start that waits for the microphone. Results of earlier starts are ignored. */
  let pendingStart: object | null = null
  let wantsLock = false

  const setPhase = (next: MicPhase) => {
    phase = next
    onPhase(next)
  }

  async function start(): Promise<void> {
    if (phase === 'asking' || isAudible(phase)) return
    if (typeof MediaRecorder === 'undefined' || !navigator.mediaDevices?.getUserMedia) return setPhase('unsupported')
    const thisStart = {}
    pendingStart = thisStart
    wantsLock = false
    setPhase('asking')
    try {
      const plain = { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false }
      const stream = await navigator.mediaDevices.getUserMedia({ audio: plain })
      if (pendingStart !== thisStart) return stopTracks(stream)
      if (!isInBackground()) return startRecording(stream)
      stopTracks(stream)
      setPhase('idle')
    } catch (error) {
      const why = await phaseAfterError(error)
      if (pendingStart === thisStart) setPhase(why)
    }
  }

  function startRecording(stream: MediaStream): void {
    const chunks: Blob[] = []
    const trace: number[] = []
    let recorder: MediaRecorder
    try {
      const mimeType = MediaRecorder.isTypeSupported(SMALLEST_TYPE) ? SMALLEST_TYPE : undefined
      recorder = new MediaRecorder(stream, { audioBitsPerSecond: BITS_PER_SECOND, mimeType })
      recorder.start()
    } catch {
      stopTracks(stream)
      setPhase('unavailable')
      return
    }
    const startedAt = performance.now()
    const elapsed = () => performance.now() - startedAt
    let meter: LevelMeter | null = null
    try {
      meter = openLevelMeter(stream)
    } catch {
      // it is recorded all the same
    }
    let frame = 0
    const trackLevel = () => {
      const level = meter?.read() ?? 0
      trace.push(level)
      options().onFrame(level, elapsed())
      frame = requestAnimationFrame(trackLevel)
    }
    // A timer, because animation frames pause while the app is in the background.
    const limit = setTimeout(() => {
      cancelAnimationFrame(frame)
      const { onLimit } = options()
      if (onLimit) onLimit()
      else end?.('send')
    }, options().maxMs ?? MAX_RECORD_MS)

    let lasted = 0
    // If the phone takes the microphone away, the recording is kept and not sent automatically.
    let mode: StopMode | null = 'keep'
    const stopHearing = onBackground(() => end?.('keep'))
    const closeRecording = () => {
      stopHearing()
      lasted ||= elapsed()
      clearTimeout(limit)
      cancelAnimationFrame(frame)
      meter?.close()
      meter = null
      stopTracks(stream)
    }
    end = (how) => {
      end = null
      mode = how
      // The recorder delivers its data after this.
      if (recorder.state !== 'inactive') recorder.stop()
      closeRecording()
      if (!how) setPhase('idle')
    }
    recorder.ondataavailable = ({ data }) => {
      if (data.size) chunks.push(data)
    }
    recorder.onstop = () => {
      if (!mode) return
      // The phone may have taken the microphone away.
      end = null
      closeRecording()
      setPhase('idle')
      if (lasted < MIN_TAKE_MS) return options().onTooShort?.()
      const blob = new Blob(chunks, { type: recorder.mimeType || 'audio/webm' })
      options().onDone({ src: URL.createObjectURL(blob), blob, duration: lasted / 1000, peaks: resamplePeaks(trace, BARS) }, mode)
    }
    setPhase(wantsLock ? 'locked' : 'recording')
    trackLevel()
  }

  function endRecording(mode: StopMode | null): void {
    pendingStart = null
    if (end) end(mode)
    else if (phase === 'asking') setPhase('idle')
  }

  return {
    start,
    stop: (mode: StopMode = 'send') => endRecording(mode),
    cancel: () => endRecording(null),
    /** Continues the recording without a touch, even if it hasn't started yet. */
    lock: () => {
      if (phase === 'asking') wantsLock = true
      else if (phase === 'recording') setPhase('locked')
    },
    dismiss: () => {
      if (phase !== 'asking' && !isAudible(phase)) setPhase('idle')
    },
  }
}
