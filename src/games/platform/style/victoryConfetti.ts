import { kindOf, type StyleLook } from '#/core/rules/styleCatalogue'
import type { ConfettiPreset } from '#/ui/kit/animation/confettiPresets'

const PRESETS: Record<string, ConfettiPreset> = { stars: 'stars', rain: 'gold', fireworks: 'burst', crown: 'pop' }

/** The confetti for the winner, depending on the victory effect that they wear. `fallback`: without one. */
export const victoryConfetti = ({ victory }: StyleLook, fallback: ConfettiPreset = 'cannons'): ConfettiPreset =>
  PRESETS[kindOf(victory) ?? ''] ?? fallback
