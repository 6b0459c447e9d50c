import { haptic } from '#/core/device/haptics'
import { MIN_TAKE_MS } from '#/core/media/micRecorder'

/** Sliding up by this many px locks the recording, so that the finger can leave the button. */
export const VOICE_LOCK_PX = 86
/** Sliding left by this many px discards the recording. */
export const voiceCancelPx = (): number => Math.min(150, Math.round(innerWidth * 0.34))
/** A press that is shorter and moves less than this is a tap. */
const TAP_MS = 320
const TAP_PX = 12

const CLICK_AFTER_MS = 300

/** Ignores the click caused by lifting this finger. It would press what has appeared under it meanwhile, such as a sheet. */
export function ignoreRelease({ pointerId }: Pick<PointerEvent, 'pointerId'>): void {
  const listeners = new AbortController()
  const { signal } = listeners
  const preventClick = (event: MouseEvent) => {
    // Caused by a key, not by the finger.
    if (event.detail === 0) return
    event.preventDefault()
    event.stopPropagation()
  }
  const stopListening = (event: PointerEvent) => {
    if (event.pointerId === pointerId) setTimeout(() => listeners.abort(), CLICK_AFTER_MS)
  }
  addEventListener('click', preventClick, { capture: true, signal })
  addEventListener('pointerup', stopListening, { capture: true, signal })
  addEventListener('pointercancel', stopListening, { capture: true, signal })
}

/** `locked`: the recording continues without the finger. `lost`: the phone cancelled the touch. */
export type HoldEnd = 'locked' | 'thrown' | 'short' | 'send' | 'lost'

/**
 * Follows the finger on the microphone button until it is clear what happens to the recording. The strip receives the movement in `--aside`
 * and `--up` (px), `--thrown` and `--lock` (0 to 1).
 */
export function holdToSpeak(
  { pointerId, clientX, clientY }: Pick<PointerEvent, 'pointerId' | 'clientX' | 'clientY'>,
  strip: () => HTMLElement | null,
  onEnd: (how: HoldEnd) => void,
): () => void {
  const startedAt = performance.now()
  const cancelPx = voiceCancelPx()
  const listeners = new AbortController()
  let farthest = 0

  const showOffset = (aside: number, up: number) => {
    const { style, dataset } = strip() ?? {}
    if (!style || !dataset) return
    style.setProperty('--aside', `${aside}px`)
    style.setProperty('--up', `${up}px`)
    style.setProperty('--thrown', String(Math.min(1, aside / cancelPx)))
    style.setProperty('--lock', String(Math.min(1, up / VOICE_LOCK_PX)))
    if (aside > cancelPx / 2) dataset.intent = ''
    else delete dataset.intent
  }
  const stopFollowing = () => {
    listeners.abort()
    showOffset(0, 0)
  }
  const endHold = (how: HoldEnd) => {
    stopFollowing()
    onEnd(how)
  }

  const listenTo = (event: 'pointermove' | 'pointerup' | 'pointercancel', listener: (event: PointerEvent) => void) =>
    addEventListener(event, (happened) => happened.pointerId === pointerId && listener(happened), { signal: listeners.signal })
  listenTo('pointermove', (moved) => {
    const aside = Math.max(0, clientX - moved.clientX)
    const up = Math.max(0, clientY - moved.clientY)
    farthest = Math.max(farthest, aside, up)
    if (aside > up) showOffset(aside, 0)
    else showOffset(0, up)
    if (aside >= cancelPx) {
      haptic('warning')
      endHold('thrown')
    } else if (up >= VOICE_LOCK_PX) {
      haptic('detent')
      endHold('locked')
    }
  })
  listenTo('pointerup', () => {
    const heldMs = performance.now() - startedAt
    if (heldMs < TAP_MS && farthest < TAP_PX) {
      haptic('medium')
      endHold('locked')
    } else endHold(heldMs < MIN_TAKE_MS ? 'short' : 'send')
  })
  listenTo('pointercancel', () => endHold('lost'))
  // A long press must not open a context menu.
  addEventListener('contextmenu', (event) => event.preventDefault(), { signal: listeners.signal })
  return stopFollowing
}
