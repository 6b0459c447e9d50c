/*
 * Lays out the pictures of a post and turns a drag into one `onMove` call when the finger lifts.
 * `startLongPress` begins the drag at once or after a hold, `dragFrame` shifts the tiles, and
 * `endDrag` clears the shifts and reports the result. In between, the drag lives in refs and the
 * tiles are styled directly, so no render is needed. The order itself belongs to the owner of
 * `frames`, who has to apply the move.
 */
import { Play, Plus, X } from 'lucide-react'
import { type PointerEvent, useEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { Photo } from '#/ui/identity/Photo'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { type EditFrame, MAX_EDIT_FRAMES } from './editing'
import type { MediaItem } from './mediaItem'

/** More pictures than this don't fit side by side. Then a finger that moves at once scrolls, and one that rests first lifts a picture. */
export const FITTING = 3
/**
 * How long a finger must rest on a picture of a scrolling strip before it is lifted.
 */
const HOLD_MS = 220
/**
 * Sideways movement beyond this during the hold counts as scrolling and cancels the lift.
 */
const RESTS_PX = 6

interface FrameStripProps {
  frames: readonly EditFrame[]
  /** Shown in place of pictures that can't be loaded. */
  art: string
  /** The new picture that can't be published. */
  refused?: MediaItem | null
  /**
   * `to` is the index the picture has after the move: dropping the first of three on the last
   * gives (0, 2).
   */
  onMove: (from: number, to: number) => void
  onRemove: (index: number) => void
  onAdd: () => void
}

/**
 * `spans` are measured once, when the drag starts. The tiles shift afterwards, so measuring them
 * again would change the target under a resting finger.
 */
interface Drag {
  from: number
  to: number
  x: number
  tiles: HTMLElement[]
  spans: DOMRect[]
}

/** The pictures of a post in a row. The user can drag one to another place, and the others make room. */
export function FrameStrip({ frames, art, refused, onMove, onRemove, onAdd }: FrameStripProps) {
  const t = useT()
  const strip = useRef<HTMLDivElement>(null)
  const drag = useRef<Drag>(null)
  const holding = useRef<ReturnType<typeof setTimeout>>(undefined)
  const pressed = useRef(0)
  const scrolls = frames.length > FITTING

  useEffect(() => {
    const element = strip.current!
    // Blocks the event only during a drag. Otherwise the strip must still scroll.
    const preventScroll = (event: Event) => drag.current && event.preventDefault()
    // Must not be passive, since the browser ignores `preventDefault` in passive listeners.
    element.addEventListener('touchmove', preventScroll, { passive: false })
    // A long press must lift a picture, not open a context menu.
    element.addEventListener('contextmenu', preventScroll)
    return () => {
      // A hold still pending would otherwise fire after the strip is gone, when `strip.current` is
      // null.
      clearTimeout(holding.current)
      element.removeEventListener('touchmove', preventScroll)
      element.removeEventListener('contextmenu', preventScroll)
    }
  }, [])

  // Takes `currentTarget` out of the event at once, because React clears it after the handler and
  // the timer needs it later. The remove button stops its own pointerdown, so pressing it lifts
  // nothing.
  function startLongPress({ currentTarget, pointerId, pointerType, clientX }: PointerEvent<HTMLElement>, from: number): void {
    // A lone picture has nowhere to go, and `dragFrame` needs two spans to work out the step.
    if (frames.length < 2) return
    const startDrag = () => {
      const tiles = [...strip.current!.querySelectorAll<HTMLElement>('[data-frame]')]
      // With the pointer captured, this tile keeps getting the moves when the finger is outside
      // it.
      currentTarget.setPointerCapture(pointerId)
      drag.current = { from, to: from, x: clientX, tiles, spans: tiles.map((tile) => tile.getBoundingClientRect()) }
      haptic('light')
    }
    pressed.current = clientX
    // A mouse or a pen lifts at once even in a strip that scrolls.
    if (scrolls && pointerType === 'touch') holding.current = setTimeout(startDrag, HOLD_MS)
    else startDrag()
  }
  function dragFrame({ clientX }: PointerEvent): void {
    if (!drag.current) {
      if (Math.abs(clientX - pressed.current) > RESTS_PX) clearTimeout(holding.current)
      return
    }
    const { from, x, tiles, spans, to: before } = drag.current
    // Takes the nearest picture, so that it also works between two pictures and beyond the last one.
    const away = spans.map(({ left, right }) => Math.abs(clientX - (left + right) / 2))
    const to = away.indexOf(Math.min(...away))
    if (to !== before) haptic('select')
    drag.current.to = to
    // The distance from one tile to the next, gap included. Tiles 84 px wide and 8 px apart give
    // 92, so dragging the first onto the third moves the second and third by -92. In a
    // right-to-left layout the step is negative, which turns the shifts round as well.
    const step = spans[1]!.left - spans[0]!.left
    tiles.forEach((tile, k) => {
      const yields = k > from && k <= to ? -step : k < from && k >= to ? step : 0
      tile.style.transform = `translateX(${k === from ? clientX - x : yields}px)`
      tile.style.transition = k === from ? 'none' : 'transform 180ms'
      tile.style.zIndex = k === from ? '1' : ''
    })
  }
  function endDrag(): void {
    clearTimeout(holding.current)
    if (!drag.current) return
    const { from, to, tiles } = drag.current
    drag.current = null
    // Cleared before `onMove`, so that the new order isn't drawn with the old shifts.
    for (const tile of tiles) tile.removeAttribute('style')
    if (to === from) return
    haptic('medium')
    onMove(from, to)
  }

  return (
    <Scroller ref={strip} className="flex gap-1.5">
      {frames.map(({ key, cover, art: own, video, media }, k) => (
        <div
          key={key}
          data-frame
          data-own-touch
          className={cn(
            'relative size-21 shrink-0 select-none overflow-hidden rounded-2xl bg-fill',
            scrolls ? 'touch-manipulation' : 'touch-pan-y',
          )}
          onPointerDown={(event) => startLongPress(event, k)}
          onPointerMove={dragFrame}
          onPointerUp={endDrag}
          onPointerCancel={endDrag}
        >
          <Photo src={cover} art={own ?? art} draggable={false} />
          {media && media === refused && (
            <span className="pointer-events-none absolute inset-0 rounded-2xl inset-ring-3 inset-ring-danger" />
          )}
          {video && <Play size={14} fill="white" className="absolute end-2 bottom-2 text-white" />}
          {k === 0 && (
            <span className="over-photo tiny absolute start-1.5 bottom-1.5 rounded-full px-2 py-0.5">{t('edit.frames.cover')}</span>
          )}
          <PlainButton
            aria-label={t('edit.frames.remove')}
            className="hit over-photo absolute! end-1.5 top-1.5 grid size-5.5 place-items-center rounded-full"
            onPointerDown={(event) => event.stopPropagation()}
            feel="select"
            onClick={() => onRemove(k)}
          >
            <X size={12} strokeWidth={3} />
          </PlainButton>
        </div>
      ))}
      {frames.length < MAX_EDIT_FRAMES && (
        <PlainButton
          aria-label={t('edit.frames.add')}
          className="grid size-21 shrink-0 place-items-center rounded-2xl border-[1.5px] border-line-strong border-dashed text-brand"
          onClick={onAdd}
        >
          <Plus size={24} />
        </PlainButton>
      )}
    </Scroller>
  )
}
