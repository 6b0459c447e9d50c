import { haptic } from '#/core/device/haptics'
import { clamp } from '#/lib/clamp'
import { animate } from '../animation/animate'
import type { MotionValue } from '../animation/motionValue'
import { T } from '../animation/transitions'

/** In px, unless stated otherwise. */
const SLOP = 10
const CLOSE_AT = 80
/** A flick is faster than this, in px per ms, and moves the sheet at least this far. With a mouse, it may be shorter. */
const FLICK_SPEED = 0.5
const FLICK_REACH = { touch: 40, mouse: SLOP }
/** On release, the next height is chosen as if the drag had continued for this time, in ms. */
const PROJECTION = 90

interface SheetPlace {
  /** How far the panel is below its normal position. */
  drop: MotionValue<number>
  height: MotionValue<number>
  /** The heights at which the sheet can rest, smallest first. */
  rests: readonly number[]
  close: () => void
}

/** The further the finger moves, the less the panel follows. */
const dampTravel = (travel: number) => travel * Math.max(0.35, 0.6 - travel / 800)

const TEXT_FIELD = 'textarea, input:not([type=range], [type=checkbox], [type=radio])'

/** Whether the finger is on a text field, or on content that isn't scrolled to its top. */
function isHeld(target: EventTarget | null, panel: HTMLElement): boolean {
  for (let element = target as HTMLElement | null; element && element !== panel; element = element.parentElement)
    if (element.scrollTop > 0 || element.isContentEditable || element.matches(TEXT_FIELD)) return true
  return false
}

export async function animateToRest({ height }: SheetPlace, rest: number): Promise<void> {
  if (rest !== height.get()) await animate(height, rest, T.overlay)
}

/** Lets the user drag the sheet by touch or mouse. Only motion values change during a drag. Returns a function that stops this. */
export function followFinger(panel: HTMLElement, handle: HTMLElement, place: SheetPlace): () => void {
  const { drop, height, rests, close } = place
  const [smallest = 0, largest = 0] = [rests[0], rests.at(-1)]
  const resizable = rests.length > 1
  const ended = new AbortController()

  let gesture: 'none' | 'undecided' | 'drop' | 'resize' = 'none'
  let contentKeepsDrag = false
  let startHeight = 0
  let start = { x: 0, y: 0, at: 0 }
  let last = start

  const speed = () => (last.y - start.y) / Math.max(1, last.at - start.at)
  const returnToPlace = () => animate(drop, 0, T.overlay)

  function closeOrReturn(reach: number): void {
    const dropped = drop.get()
    // A short sheet has less room to be dragged.
    const closeAt = Math.min(CLOSE_AT, panel.clientHeight / 4)
    if (dropped <= closeAt && !(speed() > FLICK_SPEED && dropped > reach)) {
      returnToPlace()
      return
    }
    close()
    // The caller may have kept the sheet open.
    requestAnimationFrame(() => ended.signal.aborted || returnToPlace())
  }

  function moveToRest(): void {
    const now = height.get()
    const aim = gesture === 'resize' ? now - speed() * PROJECTION : now
    const rest = rests.reduce((best, other) => (Math.abs(other - aim) < Math.abs(best - aim) ? other : best))
    if (gesture === 'resize' && rest !== now) haptic('select')
    animateToRest(place, rest)
  }

  function finishGesture(): void {
    if (gesture === 'drop') closeOrReturn(FLICK_REACH.touch)
    // Also after a touch without a movement, which may have stopped the sheet halfway.
    if (resizable) moveToRest()
    gesture = 'none'
  }

  function touchStart(event: TouchEvent): void {
    if (event.touches.length > 1) {
      if (gesture === 'drop') returnToPlace()
      if (gesture === 'resize') moveToRest()
      gesture = 'none'
      return
    }
    const { clientX: x, clientY: y } = event.touches[0]!
    start = last = { x, y, at: event.timeStamp }
    contentKeepsDrag = isHeld(event.target, panel)
    // Elements that turn or move under the finger keep the whole gesture, also at their ends.
    const taken = (event.target as Element).closest('[data-own-touch]') !== null
    gesture = taken || (contentKeepsDrag && !resizable) ? 'none' : 'undecided'
    height.stop()
    startHeight = height.get()
  }

  function decideGesture(event: TouchEvent, across: number, down: number): void {
    // A horizontal drag is meant for a slider or a strip, and a scroll that the browser has started can't be taken over.
    const taken = !event.cancelable || (Math.abs(across) >= SLOP && Math.abs(across) > Math.abs(down))
    if (taken) gesture = 'none'
    if (taken || Math.abs(down) < SLOP) return
    const grows = down < 0 && startHeight < largest - 1
    const shrinks = down > 0 && !contentKeepsDrag && startHeight > smallest + 1
    gesture = resizable && (grows || shrinks) ? 'resize' : down > 0 && !contentKeepsDrag ? 'drop' : 'none'
  }

  function touchMove(event: TouchEvent): void {
    const touch = event.touches[0]!
    const down = touch.clientY - start.y
    if (gesture === 'undecided') decideGesture(event, touch.clientX - start.x, down)
    if (gesture !== 'drop' && gesture !== 'resize') return
    event.preventDefault()
    last = { x: touch.clientX, y: touch.clientY, at: event.timeStamp }
    if (gesture === 'resize') height.jump(clamp(startHeight - down, smallest, largest))
    else drop.jump(dampTravel(down))
  }

  function mouseDown(event: MouseEvent): void {
    if (event.button !== 0) return
    start = last = { x: event.clientX, y: event.clientY, at: event.timeStamp }
    const dragging = new AbortController()
    const { signal } = dragging
    ended.signal.addEventListener('abort', () => dragging.abort(), { signal })
    const followMouse = ({ clientX: x, clientY: y, timeStamp: at }: MouseEvent) => {
      last = { x, y, at }
      drop.jump(Math.max(0, dampTravel(y - start.y)))
    }
    addEventListener('mousemove', followMouse, { signal })
    addEventListener(
      'mouseup',
      (up) => {
        last = { ...last, at: up.timeStamp }
        dragging.abort()
        closeOrReturn(FLICK_REACH.mouse)
      },
      { signal },
    )
  }

  const { signal } = ended
  panel.addEventListener('touchstart', touchStart, { passive: true, signal })
  panel.addEventListener('touchmove', touchMove, { passive: false, signal })
  panel.addEventListener('touchend', finishGesture, { signal })
  panel.addEventListener('touchcancel', finishGesture, { signal })
  handle.addEventListener('mousedown', mouseDown, { signal })
  return () => ended.abort()
}
