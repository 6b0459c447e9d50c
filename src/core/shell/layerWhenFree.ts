import { isAsked } from '#/core/device/asked'
import { whenFree } from '#/core/interruptions/turns'
import { type Gate, type LayerLine, layerAtOnce, subscribeTo } from './layer'

/**
 * A sheet that any code can open. After a tap it opens at once. If it opens by itself, such as after a late response, it never covers a
 * match, a recording or typing, but appears afterwards.
 */
export const layerWhenFree = (...[load, ...gates]: Parameters<typeof layerAtOnce>): LayerLine => ({
  ...layerAtOnce(load, ...gates),
  wait: untilFree(gates),
})

function untilFree(gates: Gate[]): Gate {
  const listeners = new Set<() => void>()
  const isWanted = () => gates.some((gate) => gate.isOpen())
  // What was opened before this code had loaded was opened by a tap.
  let isOpen = isWanted()
  let waits = false
  function appear(): void {
    waits = false
    for (const listener of listeners) listener()
  }
  function look(): void {
    const opens = isWanted()
    // While it waits, the user may ask for it.
    if (opens && (!isOpen || (waits && isAsked()))) {
      waits = true
      whenFree(appear)
    }
    isOpen = opens
  }
  subscribeTo(gates, look)
  return {
    subscribe: (listener) => {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
    isOpen: () => waits,
  }
}
