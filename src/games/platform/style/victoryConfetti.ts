import type { ConfettiPreset } from '#/ui/kit/confettiPresets'
import { kindOf, type StyleLook } from '#/ui/rules/styleCatalogue'

const PRESETS: Record<string, ConfettiPreset> = { stars: 'stars', rain: 'gold', fireworks: 'burst', crown: 'pop' }

/** The confetti for the winner, depending on the victory effect that they wear. `usual`: without one. */
export const victoryConfetti = ({ victory }: StyleLook, usual: ConfettiPreset = 'cannons'): ConfettiPreset =>
  PRESETS[kindOf(victory) ?? ''] ?? usual
