import { checkPermission, mediaErrorToPermission } from '#/core/device/permissions'
import { isAway, whenAway } from '#/lib/foreground'
import { type LevelMeter, openLevelMeter } from './levelMeter'
import { resamplePeaks } from './resamplePeaks'

export const MAX_RECORD_MS = 120_000
export const SHORTEST_TAKE_MS = 700
const BARS = 44
const BITS_PER_SECOND = 24_000
const SMALLEST_TYPE = 'audio/webm;codecs=opus'

/** `locked`: it goes on without a finger. The last four say why there is no sound, until they are dismissed. */
export type MicPhase = 'idle' | 'asking' | 'recording' | 'locked' | 'unsupported' | 'denied' | 'blocked' | 'unavailable'

/** `keep`: to be heard first. */
type StopMode = 'send' | 'keep'

export interface MicTake {
  /** An address within the page, which is the caller's to release. */
  src: string
  blob: Blob
  /** In seconds. */
  duration: number
  /** 44 bars from 0.08 to 1. */
  peaks: number[]
}

export interface MicRecorderOptions {
  /** On every frame: how loud it is, from 0 to 1, and how long it has been. */
  onFrame: (level: number, elapsedMs: number) => void
  onDone: (take: MicTake, mode: StopMode) => void
  onTooShort?: () => void
  maxMs?: number
  /** The longest time is over. Without it, the take ends there. */
  onLimit?: () => void
}

/** What ends a take: with a mode it is delivered, without one it is dropped. */
type End = (mode: StopMode | null) => void

const isAudible = (phase: MicPhase) => phase === 'recording' || phase === 'locked'

async function whyNot(error: unknown): Promise<MicPhase> {
  const answer = mediaErrorToPermission(error)
  if (answer === 'unavailable') return 'unavailable'
  if (answer !== 'denied' && answer !== 'blocked') return 'denied'
  return (await checkPermission('microphone')) === 'granted' ? 'unavailable' : answer
}

const release = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop()
}

/** Records one take at a time from the microphone, until the app goes to the background. `options` gives those that hold now. */
export function createMicRecorder(options: () => MicRecorderOptions, onPhase: (phase: MicPhase) => void) {
  let phase: MicPhase = 'idle'
  let end: End | null = null
  /** The start that waits for the microphone. An answer to an earlier one comes too late. */
  let asked: object | null = null
  let wantsLock = false

  const go = (next: MicPhase) => {
    phase = next
    onPhase(next)
  }

  async function start(): Promise<void> {
    if (phase === 'asking' || isAudible(phase)) return
    if (typeof MediaRecorder === 'undefined' || !navigator.mediaDevices?.getUserMedia) return go('unsupported')
    const mine = {}
    asked = mine
    wantsLock = false
    go('asking')
    try {
      const plain = { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false }
      const stream = await navigator.mediaDevices.getUserMedia({ audio: plain })
      if (asked !== mine) return release(stream)
      if (!isAway()) return record(stream)
      release(stream)
      go('idle')
    } catch (error) {
      const why = await whyNot(error)
      if (asked === mine) go(why)
    }
  }

  function record(stream: MediaStream): void {
    const chunks: Blob[] = []
    const trace: number[] = []
    let recorder: MediaRecorder
    try {
      const mimeType = MediaRecorder.isTypeSupported(SMALLEST_TYPE) ? SMALLEST_TYPE : undefined
      recorder = new MediaRecorder(stream, { audioBitsPerSecond: BITS_PER_SECOND, mimeType })
      recorder.start()
    } catch {
      release(stream)
      go('unavailable')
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
    const follow = () => {
      const level = meter?.read() ?? 0
      trace.push(level)
      options().onFrame(level, elapsed())
      frame = requestAnimationFrame(follow)
    }
    // A timer and no frame: those rest while another app is in front.
    const limit = setTimeout(() => {
      cancelAnimationFrame(frame)
      const { onLimit } = options()
      if (onLimit) onLimit()
      else end?.('send')
    }, options().maxMs ?? MAX_RECORD_MS)

    let lasted = 0
    // Where the phone takes the microphone away, half a sentence isn't sent by itself.
    let mode: StopMode | null = 'keep'
    const stopHearing = whenAway(() => end?.('keep'))
    const close = () => {
      stopHearing()
      lasted ||= elapsed()
      clearTimeout(limit)
      cancelAnimationFrame(frame)
      meter?.close()
      meter = null
      release(stream)
    }
    end = (how) => {
      end = null
      mode = how
      // What was recorded comes after this.
      if (recorder.state !== 'inactive') recorder.stop()
      close()
      if (!how) go('idle')
    }
    recorder.ondataavailable = ({ data }) => {
      if (data.size) chunks.push(data)
    }
    recorder.onstop = () => {
      if (!mode) return
      // The phone may have taken the microphone away.
      end = null
      close()
      go('idle')
      if (lasted < SHORTEST_TAKE_MS) return options().onTooShort?.()
      const blob = new Blob(chunks, { type: recorder.mimeType || 'audio/webm' })
      options().onDone({ src: URL.createObjectURL(blob), blob, duration: lasted / 1000, peaks: resamplePeaks(trace, BARS) }, mode)
    }
    go(wantsLock ? 'locked' : 'recording')
    follow()
  }

  function finish(mode: StopMode | null): void {
    asked = null
    if (end) end(mode)
    else if (phase === 'asking') go('idle')
  }

  return {
    start,
    stop: (mode: StopMode = 'send') => finish(mode),
    cancel: () => finish(null),
    /** The take goes on without a finger, also when it has yet to begin. */
    lock: () => {
      if (phase === 'asking') wantsLock = true
      else if (phase === 'recording') go('locked')
    },
    dismiss: () => {
      if (phase !== 'asking' && !isAudible(phase)) go('idle')
    },
  }
}
