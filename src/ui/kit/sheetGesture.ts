import { haptic } from '#/core/device/haptics'
import { T } from './motion'
import { animate } from './moving/animate'
import type { MotionValue } from './moving/motionValue'

/** In px, unless told. */
const SLOP = 10
const CLOSE_AT = 80
/** A flick is faster than this, in px per ms, and reaches at least so far; by mouse it may be shorter. */
const FLICK_SPEED = 0.5
const FLICK_REACH = { touch: 40, mouse: SLOP }
/** A released height is chosen as if the finger had gone on for so long, in ms. */
const PROJECTION = 90

interface SheetPlace {
  /** How far the panel hangs below its place. */
  drop: MotionValue<number>
  height: MotionValue<number>
  /** The heights it may rest at, smallest first. */
  rests: readonly number[]
  close: () => void
}

/** The panel gives way less and less. */
const followed = (travel: number) => travel * Math.max(0.35, 0.6 - travel / 800)

const TEXT_FIELD = 'textarea, input:not([type=range], [type=checkbox], [type=radio])'

/** Is the finger on a text field, or on something that is scrolled away from its top? */
function isHeld(target: EventTarget | null, panel: HTMLElement): boolean {
  for (let element = target as HTMLElement | null; element && element !== panel; element = element.parentElement)
    if (element.scrollTop > 0 || element.isContentEditable || element.matches(TEXT_FIELD)) return true
  return false
}

export async function restAt({ height }: SheetPlace, rest: number): Promise<void> {
  if (rest !== height.get()) await animate(height, rest, T.overlay)
}

/** Lets a finger or the mouse drag the sheet, by motion values alone. Gives the function that ends it. */
export function followFinger(panel: HTMLElement, handle: HTMLElement, place: SheetPlace): () => void {
  const { drop, height, rests, close } = place
  const [smallest = 0, largest = 0] = [rests[0], rests.at(-1)]
  const resizable = rests.length > 1
  const ended = new AbortController()

  let gesture: 'none' | 'undecided' | 'drop' | 'resize' = 'none'
  let held = false
  let startHeight = 0
  let start = { x: 0, y: 0, at: 0 }
  let last = start

  const speed = () => (last.y - start.y) / Math.max(1, last.at - start.at)
  const goBack = () => animate(drop, 0, T.overlay)

  function release(reach: number): void {
    const dropped = drop.get()
    if (dropped <= CLOSE_AT && !(speed() > FLICK_SPEED && dropped > reach)) {
      goBack()
      return
    }
    close()
    // Whoever opened the sheet may have kept it open.
    requestAnimationFrame(() => ended.signal.aborted || goBack())
  }

  function settle(): void {
    const now = height.get()
    const aim = gesture === 'resize' ? now - speed() * PROJECTION : now
    const rest = rests.reduce((best, other) => (Math.abs(other - aim) < Math.abs(best - aim) ? other : best))
    if (gesture === 'resize' && rest !== now) haptic('select')
    restAt(place, rest)
  }

  function finish(): void {
    if (gesture === 'drop') release(FLICK_REACH.touch)
    // Also after a mere touch: it may have stopped the sheet on its way.
    if (resizable) settle()
    gesture = 'none'
  }

  function touchStart(event: TouchEvent): void {
    if (event.touches.length > 1) {
      if (gesture === 'drop') goBack()
      if (gesture === 'resize') settle()
      gesture = 'none'
      return
    }
    const { clientX: x, clientY: y } = event.touches[0]!
    start = last = { x, y, at: event.timeStamp }
    held = isHeld(event.target, panel)
    // What turns or moves by itself under a finger takes the whole gesture, at its ends too.
    const taken = (event.target as Element).closest('[data-own-touch]') !== null
    gesture = taken || (held && !resizable) ? 'none' : 'undecided'
    height.stop()
    startHeight = height.get()
  }

  function decide(event: TouchEvent, across: number, down: number): void {
    // Sideways, it is for a slider or a strip; and what the browser scrolls already can't be taken from it.
    const taken = !event.cancelable || (Math.abs(across) >= SLOP && Math.abs(across) > Math.abs(down))
    if (taken) gesture = 'none'
    if (taken || Math.abs(down) < SLOP) return
    const grows = down < 0 && startHeight < largest - 1
    const shrinks = down > 0 && !held && startHeight > smallest + 1
    gesture = resizable && (grows || shrinks) ? 'resize' : down > 0 && !held ? 'drop' : 'none'
  }

  function touchMove(event: TouchEvent): void {
    const touch = event.touches[0]!
    const down = touch.clientY - start.y
    if (gesture === 'undecided') decide(event, touch.clientX - start.x, down)
    if (gesture !== 'drop' && gesture !== 'resize') return
    event.preventDefault()
    last = { x: touch.clientX, y: touch.clientY, at: event.timeStamp }
    if (gesture === 'resize') height.jump(Math.min(largest, Math.max(smallest, startHeight - down)))
    else drop.jump(followed(down))
  }

  function mouseDown(event: MouseEvent): void {
    if (event.button !== 0) return
    start = last = { x: event.clientX, y: event.clientY, at: event.timeStamp }
    const dragging = new AbortController()
    const { signal } = dragging
    ended.signal.addEventListener('abort', () => dragging.abort(), { signal })
    const follow = ({ clientX: x, clientY: y, timeStamp: at }: MouseEvent) => {
      last = { x, y, at }
      drop.jump(Math.max(0, followed(y - start.y)))
    }
    addEventListener('mousemove', follow, { signal })
    addEventListener(
      'mouseup',
      (up) => {
        last = { ...last, at: up.timeStamp }
        dragging.abort()
        release(FLICK_REACH.mouse)
      },
      { signal },
    )
  }

  const { signal } = ended
  panel.addEventListener('touchstart', touchStart, { passive: true, signal })
  panel.addEventListener('touchmove', touchMove, { passive: false, signal })
  panel.addEventListener('touchend', finish, { signal })
  panel.addEventListener('touchcancel', finish, { signal })
  handle.addEventListener('mousedown', mouseDown, { signal })
  return () => ended.abort()
}
