import type { Cup } from './cup'

/** Where a game for a cup begins. */
export function cupPlayPath({ id, game }: Pick<Cup, 'id' | 'game'>): string {
  const cup = `cup=${encodeURIComponent(id)}`
  if (game === 'quiz') return `/game?quick=1&${cup}`
  return game === 'football' ? `/football/lobby?${cup}` : `/ludo/lobby?seats=2&${cup}`
}
