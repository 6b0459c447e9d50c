import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'

/** Nothing is to move here: numbers and bars show where they end. */
export function useStill(): boolean {
  const lite = usePerfMode() === 'lite'
  return usePrefersReducedMotion() || lite
}
