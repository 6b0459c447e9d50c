/*
 * Turns pointer events on photo tiles into a new order. A press measures the row and keeps it in a
 * ref; after 8 px sideways, the moves shift the tiles through their styles, without rendering.
 * Lifting the finger resets the styles and calls move if the place changed. The list itself
 * changes only through move, so a cancelled drag leaves nothing behind.
 */
import { type PointerEvent, type RefObject, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { clamp } from '#/lib/clamp'

const BEGIN_PX = 8
const GAP_PX = 8

interface Drag {
  from: number
  to: number
  x: number
  y: number
  started: boolean
  /** Distance between two tiles in px. */
  step: number
  /** −1 in a row that runs from right to left. */
  direction: number
  tiles: HTMLElement[]
}

function resetTiles(tiles: HTMLElement[]): void {
  for (const tile of tiles) Object.assign(tile.style, { transform: '', transition: '', zIndex: '', opacity: '' })
}

/** Lets the user reorder photos by dragging. The tiles are the grid's elements with `data-slot`. */
export function usePhotoReorder(grid: RefObject<HTMLElement | null>, count: number, move: (from: number, to: number) => void) {
  const drag = useRef<Drag | null>(null)

  function cancelDrag(): void {
    if (drag.current) resetTiles(drag.current.tiles)
    drag.current = null
  }

  function startDrag(index: number, { clientX, clientY }: PointerEvent): void {
    if (count < 2 || !grid.current) return
    const tiles = [...grid.current.querySelectorAll<HTMLElement>('[data-slot]')].slice(0, count)
    const [first, second] = tiles.map((tile) => tile.getBoundingClientRect())
    // If both left edges are equal, the first tile's width plus the gap is used. With fewer than
    // two tiles the step is 0 and no drag starts, because followDrag divides by it.
    const step = first && second ? Math.abs(second.left - first.left) || first.width + GAP_PX : 0
    if (step <= 1) return
    // A missing property reads as an empty string, which becomes 0 and then 1, so left to right is
    // the default.
    const direction = Number(getComputedStyle(grid.current).getPropertyValue('--kv-mirror')) || 1
    drag.current = { from: index, to: index, x: clientX, y: clientY, started: false, step, direction, tiles }
  }

  function followDrag(index: number, event: PointerEvent<HTMLElement>): void {
    const now = drag.current
    if (!now || now.from !== index) return
    const dx = event.clientX - now.x
    const dy = event.clientY - now.y
    if (!now.started) {
      if (Math.abs(dy) > Math.abs(dx)) {
        cancelDrag()
        return
      }
      if (Math.abs(dx) < BEGIN_PX) return
      now.started = true
      // Captured only now, because a captured pointer never clicks the buttons on the photo.
      event.currentTarget.setPointerCapture(event.pointerId)
      haptic('select')
    }
    const { from, step, direction, tiles } = now
    // The place changes at half a step. With a step of 100, dragging tile 2 by −170 px gives
    // round(−1.7) = −2, so it goes to place 0; from right to left, +170 px does the same.
    now.to = clamp(from + Math.round((dx * direction) / step), 0, count - 1)
    for (const [k, tile] of tiles.entries()) {
      if (k === from) {
        Object.assign(tile.style, { transform: `translateX(${dx}px) scale(1.06)`, transition: 'none', zIndex: '2', opacity: '0.92' })
        continue
      }
      // The tiles between the old and the new place make room by one step. Going from 2 to 0,
      // tiles 0 and 1 get 1 and move back; going from 0 to 1, tile 1 gets −1 and moves forward.
      const aside = k > from && k <= now.to ? -1 : k < from && k >= now.to ? 1 : 0
      tile.style.transition = 'transform 160ms'
      tile.style.transform = aside ? `translateX(${aside * step * direction}px)` : ''
    }
  }

  function dropPhoto(): void {
    const now = drag.current
    if (!now) return
    // Clears the ref and the styles before move, so the reordered tiles don't keep their shifts.
    // The local now still holds both places.
    cancelDrag()
    if (!now.started || now.from === now.to) return
    haptic('success')
    move(now.from, now.to)
  }

  return (index: number) => ({
    onPointerDown: (event: PointerEvent<HTMLElement>) => startDrag(index, event),
    onPointerMove: (event: PointerEvent<HTMLElement>) => followDrag(index, event),
    onPointerUp: dropPhoto,
    onPointerCancel: cancelDrag,
  })
}
