import { useEffect, useEffectEvent } from 'react'
import { type CelebrateOptions, celebrate } from './celebrate'
import type { ConfettiPreset } from './confettiPresets'

/** Shows confetti when it is mounted, and again for each new preset. */
export function Confetti({ preset = 'cannons', ...options }: { preset?: ConfettiPreset } & CelebrateOptions) {
  const startConfetti = useEffectEvent(() => celebrate(preset, options))
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new preset starts it, new options don't
  useEffect(() => startConfetti(), [preset])
  return null
}
