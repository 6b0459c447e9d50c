import type { ConfettiPreset } from '#/ui/kit/confettiPresets'
import { kindOf, type StyleLook } from '#/ui/rules/styleCatalogue'

const PRESETS: Record<string, ConfettiPreset> = { stars: 'stars', rain: 'gold', fireworks: 'burst', crown: 'pop' }

/** What flies for who has won, by the victory that they wear. */
export const victoryConfetti = ({ victory }: StyleLook): ConfettiPreset => PRESETS[kindOf(victory) ?? ''] ?? 'cannons'
