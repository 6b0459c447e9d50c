import { prefersReducedMotion, usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfMode, usePerfMode } from '#/core/device/perfMode'

/** Whether there are no animations, so that numbers and bars show their final values at once. */
export function useReducedMotion(): boolean {
  const lite = usePerfMode() === 'lite'
  return usePrefersReducedMotion() || lite
}

/** For use outside of rendering, just before an animation starts. */
export const hasReducedMotion = (): boolean => getPerfMode() === 'lite' || prefersReducedMotion()
