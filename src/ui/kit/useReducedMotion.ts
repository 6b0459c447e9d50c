import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'

/** Whether there are no animations, so that numbers and bars show their final values at once. */
export function useReducedMotion(): boolean {
  const lite = usePerfMode() === 'lite'
  return usePrefersReducedMotion() || lite
}
