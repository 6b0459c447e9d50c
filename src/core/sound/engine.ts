import { getPerfMode } from '#/core/device/perfMode'
import { clamp } from '#/lib/clamp'
import { onVisibilityChange } from '#/lib/foreground'
import { SECOND } from '#/lib/time'

export type SoundCategory = 'ui' | 'social' | 'game'
export type SoundBus = 'ui' | 'game' | 'stinger'

const BUS_GAINS: Record<SoundBus, number> = { ui: 0.8, game: 1, stinger: 1 }
const MASTER_GAIN = 0.9
const MAX_VOICES = { full: 48, lite: 32 }

export interface Mixer {
  ctx: AudioContext
  limiter: DynamicsCompressorNode
  master: GainNode
  buses: Record<SoundBus, GainNode>
  /** 0.4 s of noise, shared by all noise voices. */
  noise: AudioBuffer
}

let mixer: Mixer | null = null
let spare: Mixer | null = null
/** Stores a mixer that was created before the first touch. It stays suspended until then. */
export const keepSpareMixer = (made: Mixer): unknown => (spare = made)
let gestured = false
let enabled = true
let volume = 1
const categories: Record<SoundCategory, boolean> = { ui: true, social: true, game: true }

export const isSoundOn = (category: SoundCategory): boolean => enabled && categories[category]

let crowd = true
export const isCrowdOn = (): boolean => crowd

const crowdStops = new Set<(fade: number) => void>()
/** Registers a listener that fades out the football crowd when the user switches it off. */
export const onCrowdStop = (listener: (fade: number) => void) => crowdStops.add(listener)
function stopCrowd(fade: number): void {
  for (const listener of crowdStops) listener(fade)
}

const mixerListeners = new Set<() => void>()
/** Registers a listener that is called once, when there is an audio context for decoding and playing. */
export const onMixer = (listener: () => void) => mixerListeners.add(listener)

/** The sources that are playing. Hiding the page clears the set, so the later end of a source isn't counted a second time. */
const voices = new Set<AudioScheduledSourceNode>()

/** Starts a source, unless the phone already plays as many as it can handle. */
export function takeVoice<Source extends AudioScheduledSourceNode>(start: () => Source): Source | null {
  if (voices.size >= MAX_VOICES[getPerfMode()]) return null
  const source = start()
  voices.add(source)
  source.addEventListener('ended', () => voices.delete(source))
  return source
}

function createNoise(ctx: AudioContext): AudioBuffer {
  const noise = ctx.createBuffer(1, Math.round(0.4 * ctx.sampleRate), ctx.sampleRate)
  const samples = noise.getChannelData(0)
  for (let k = 0; k < samples.length; k++) samples[k] = Math.random() * 2 - 1
  return noise
}

function createLimiter(ctx: AudioContext): DynamicsCompressorNode {
  const limiter = new DynamicsCompressorNode(ctx, { threshold: -8, knee: 0, ratio: 12, attack: 0.003, release: 0.15 })
  // A new limiter behaves as if after a loud noise and would swallow the first tap. A slow attack keeps it open until it has settled.
  limiter.attack.setValueAtTime(1, 0)
  limiter.attack.setValueAtTime(0.003, 0.1)
  limiter.connect(ctx.destination)
  return limiter
}

function createGains(limiter: DynamicsCompressorNode): Pick<Mixer, 'master' | 'buses'> {
  const master = new GainNode(limiter.context, { gain: MASTER_GAIN * volume })
  master.connect(limiter)
  const createBus = (name: SoundBus) => {
    const gain = new GainNode(limiter.context, { gain: BUS_GAINS[name] })
    gain.connect(master)
    return gain
  }
  return { master, buses: { ui: createBus('ui'), game: createBus('game'), stinger: createBus('stinger') } }
}

export function createMixer(): Mixer | null {
  const Context = window.AudioContext ?? (window as { webkitAudioContext?: typeof AudioContext }).webkitAudioContext
  if (!Context) return null
  const ctx = new Context()
  const limiter = createLimiter(ctx)
  return { ctx, limiter, ...createGains(limiter), noise: createNoise(ctx) }
}

const ignore = () => {}

/** Running audio uses battery even when it is silent. It is suspended after this time without a new sound, in ms. */
const REST_AFTER_MS = 8 * SECOND
let restTimer: ReturnType<typeof setTimeout> | undefined
let isSuspended = false
let resumedAt = -SECOND

const longSounds = new Set<() => boolean>()
/** Keeps the audio running during long sounds that `takeVoice` doesn't count. */
export const keepAwakeWhile = (isPlaying: () => boolean) => longSounds.add(isPlaying)

function restWhenSilent(): void {
  clearTimeout(restTimer)
  restTimer = setTimeout(() => {
    if (voices.size || [...longSounds].some((isPlaying) => isPlaying())) restWhenSilent()
    else if (mixer) suspendContext(mixer)
  }, REST_AFTER_MS)
}

function resumeContext({ ctx }: Mixer): void {
  if (document.hidden) return
  restWhenSilent()
  // The state changes only some time after a call of `suspend`, so it doesn't tell enough.
  if (ctx.state === 'running' && !isSuspended) return
  if (isSuspended) resumedAt = performance.now()
  isSuspended = false
  ctx.resume().catch(ignore)
}

/** Suspends the context in any state. One that is still starting, or was interrupted by a phone call, would otherwise continue later. */
function suspendContext({ ctx }: Mixer): void {
  isSuspended = true
  ctx.suspend().catch(ignore)
}

/** False while the platform may refuse to start the context. Sounds would pile up and play all at once. */
export const canPlayNow = (ctx: AudioContext): boolean =>
  ctx.state === 'running' || performance.now() - resumedAt < SECOND || (navigator.userActivation?.isActive ?? true)

function onVisibility(): void {
  voices.clear()
  if (!mixer) return
  if (document.hidden) suspendContext(mixer)
  else if (enabled) resumeContext(mixer)
}

/**
 * The audio graph for all sounds. Null while sound is off, if the platform has no audio, and before the first touch, because sounds played
 * until then would pile up and start all at once.
 */
export function getMixer(): Mixer | null {
  if (typeof window === 'undefined' || !enabled) return null
  if (!mixer) {
    if (!gestured && !(navigator.userActivation?.hasBeenActive ?? true)) return null
    try {
      mixer = spare ?? createMixer()
    } catch {
      // the device has no audio output
    }
    if (!mixer) return null
    onVisibilityChange(onVisibility)
    for (const listener of mixerListeners) listener()
  }
  resumeContext(mixer)
  return mixer
}

export const getAudioContext = (): AudioContext | null => getMixer()?.ctx ?? null

export const isAudioRunning = (): boolean => getAudioContext()?.state === 'running'

/** The output for sounds that a game generates itself. */
export function getAudioOut(): { ctx: AudioContext; out: GainNode } | null {
  const mixer = getMixer()
  return mixer && { ctx: mixer.ctx, out: mixer.buses.game }
}

/** Platforms allow sound only after a gesture, so the first one starts the audio. */
export function unlockAudio(): void {
  if (typeof window === 'undefined' || gestured) return
  const gestures = ['pointerdown', 'touchstart', 'keydown']
  const unlockOnGesture = () => {
    gestured = true
    for (const gesture of gestures) window.removeEventListener(gesture, unlockOnGesture)
    const mixer = getMixer()
    // Platforms accept a touch as a gesture only when the finger is lifted.
    window.addEventListener('pointerup', getMixer, { once: true, passive: true })
    // The first use of a waveform takes some 20 ms on a weak phone. While the finger is still down, it doesn't delay the effect of the tap.
    if (mixer && !spare) setTimeout(() => (['sine', 'triangle'] as const).map((type) => new OscillatorNode(mixer.ctx, { type })))
  }
  for (const gesture of gestures) window.addEventListener(gesture, unlockOnGesture, { passive: true })
}

export function setSoundEnabled(on: boolean): void {
  enabled = on
  if (on) return
  stopCrowd(0.2)
  if (!mixer) return
  // Playing sounds fade out with the old gains. New gains replace them, so that these sounds aren't heard again when sound is switched on.
  fadeOut(mixer.master, 0.2)
  mixer = { ...mixer, ...createGains(mixer.limiter) }
  setTimeout(() => {
    if (mixer && !enabled) suspendContext(mixer)
  }, 250)
}

export function setSoundCategory(category: SoundCategory, on: boolean): void {
  categories[category] = on
  if (category === 'game' && !on) stopCrowd(0.3)
}

export function setCrowdEnabled(on: boolean): void {
  crowd = on
  if (!on) stopCrowd(0.4)
}

export function setSoundVolume(wanted: number): void {
  volume = clamp(wanted, 0, 1)
  if (mixer) mixer.master.gain.value = MASTER_GAIN * volume
}

/** Stops a change at its current value, so that the next one starts there without a click. */
function holdValue(param: AudioParam, now: number): void {
  const { value } = param
  param.cancelScheduledValues(now)
  param.setValueAtTime(value, now)
}

export function fadeOut({ gain, context }: GainNode, seconds: number): void {
  holdValue(gain, context.currentTime)
  gain.linearRampToValueAtTime(0, context.currentTime + seconds)
}

/** Lowers the volume of the games during a stinger that starts at `t`. Durations are in seconds. */
export function duckGameBus(t: number, depth = 0.5, hold = 0.12, release = 0.26): void {
  const mixer = getMixer()
  if (!mixer) return
  const { gain } = mixer.buses.game
  holdValue(gain, mixer.ctx.currentTime)
  gain.linearRampToValueAtTime(depth, t + 0.04)
  gain.setValueAtTime(depth, t + 0.04 + hold)
  gain.linearRampToValueAtTime(1, t + 0.04 + hold + release)
}
