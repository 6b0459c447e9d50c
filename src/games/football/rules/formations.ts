/** Kick-off positions of side a's five discs, the keeper first. Side b is mirrored. */
export const FORMATIONS = {
  classic: [
    [0.16, 0.5],
    [0.4, 0.28],
    [0.4, 0.72],
    [0.62, 0.38],
    [0.62, 0.62],
  ],
  attack: [
    [0.16, 0.5],
    [0.36, 0.5],
    [0.6, 0.22],
    [0.6, 0.5],
    [0.6, 0.78],
  ],
  defense: [
    [0.16, 0.5],
    [0.34, 0.24],
    [0.34, 0.5],
    [0.34, 0.76],
    [0.62, 0.5],
  ],
} as const

export type Formation = keyof typeof FORMATIONS

export const normalizeFormation = (value: unknown): Formation =>
  typeof value === 'string' && Object.hasOwn(FORMATIONS, value) ? (value as Formation) : 'classic'
