import { isInBackground } from '#/lib/foreground'
import { isNative, nativePlugin } from './nativeShell'

export type HapticKind =
  | 'light'
  | 'medium'
  | 'select'
  | 'detent'
  | 'success'
  | 'warning'
  | 'error'
  | 'swipe'
  | 'launch'
  | 'match'
  | 'correct'
  | 'wrong'
  | 'reward'
  | 'message'

interface HapticsPlugin {
  impact: (options: { style: 'LIGHT' | 'MEDIUM' | 'HEAVY' }) => Promise<void>
  notification: (options: { type: 'SUCCESS' | 'WARNING' | 'ERROR' }) => Promise<void>
}

type Touch = (plugin: HapticsPlugin) => Promise<void>

const impact =
  (style: 'LIGHT' | 'MEDIUM' | 'HEAVY'): Touch =>
  (plugin) =>
    plugin.impact({ style })
const notification =
  (type: 'SUCCESS' | 'WARNING' | 'ERROR'): Touch =>
  (plugin) =>
    plugin.notification({ type })

/** Each kind as an effect of the phone's motor, and as a vibration pattern in ms (pulse, pause, pulse, ...). */
const KINDS: Record<HapticKind, [touch: Touch, pattern: number[]]> = {
  light: [impact('LIGHT'), [8]],
  medium: [impact('MEDIUM'), [16]],
  select: [impact('LIGHT'), [6]],
  detent: [impact('LIGHT'), [12]],
  success: [notification('SUCCESS'), [10, 40, 14]],
  warning: [notification('WARNING'), [18, 50, 18]],
  error: [notification('ERROR'), [24, 60, 24]],
  swipe: [impact('LIGHT'), [10]],
  launch: [impact('HEAVY'), [26, 55, 40]],
  match: [notification('SUCCESS'), [12, 50, 12, 50, 20]],
  correct: [impact('MEDIUM'), [8, 30, 12]],
  wrong: [impact('HEAVY'), [22]],
  reward: [notification('SUCCESS'), [6, 30, 6, 30, 6, 30, 18]],
  message: [notification('SUCCESS'), [22, 70, 22]],
}

let enabled = true
let plugin: HapticsPlugin | null | undefined

function hapticsPlugin(): HapticsPlugin | null {
  if (plugin === undefined) plugin = nativePlugin<HapticsPlugin>('Haptics')
  return plugin
}

export function setHapticsEnabled(on: boolean): void {
  enabled = on
}

/** Loads the plugin before the first use. */
export function warmHaptics(): void {
  hapticsPlugin()
}

/** Plays haptic feedback, but only while the app is in the foreground. Never throws. */
export function haptic(kind: HapticKind = 'light'): void {
  if (!enabled || isInBackground()) return
  const [touch, pattern] = KINDS[kind]
  try {
    const motor = hapticsPlugin()
    if (isNative && !motor) return
    // Messages have their own rhythm, which the built-in effects can't play.
    if (motor && !(kind === 'message' && 'vibrate' in navigator)) touch(motor).catch(() => {})
    else navigator.vibrate?.(pattern)
  } catch {
    // failed feedback is harmless
  }
}
