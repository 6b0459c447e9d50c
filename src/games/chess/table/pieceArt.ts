import type { PieceLetter } from '../rules/pieces'

export const PIECE_KINDS: readonly PieceLetter[] = ['p', 'n', 'b', 'r', 'q', 'k']

interface PieceArt {
  /** Filled shapes, from back to front. */
  body: readonly string[]
  /** Thin lines on top. */
  detail?: string
}

const discPath = (x: number, y: number, r: number) => `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0Z`
/** A ring around the piece, seen from the side. */
const collarPath = (half: number, y: number, r: number) =>
  `M${22.5 - half + r} ${y}h${2 * (half - r)}a${r} ${r} 0 0 1 0 ${2 * r}h${-2 * (half - r)}a${r} ${r} 0 0 1 0 ${-2 * r}Z`

/** The base of every piece. */
export const PIECE_BASE =
  'M12 42h21a2.4 2.4 0 0 0 2.3-3.1l-.6-2.1a1.6 1.6 0 0 0-1.5-1.1H11.8a1.6 1.6 0 0 0-1.5 1.1l-.6 2.1A2.4 2.4 0 0 0 12 42Z'

/** In a viewBox of 45 × 45. */
export const PIECE_ART: Record<PieceLetter, PieceArt> = {
  p: {
    body: ['M14.5 35.8c.7-5 4.9-6.6 5.2-13.4h5.6c.3 6.8 4.5 8.4 5.2 13.4Z', collarPath(6.2, 20.8, 1.4), discPath(22.5, 15.2, 6)],
  },
  n: {
    body: [
      'M13.2 35.8c-.2-5.6 2.3-8.2 5-10.9 1.5-1.5 2.1-2.7 2-4.2-2 1.6-4.2 1.8-5.9 2.8-1.4.9-1.8 2.7-3.7 2.7-2 0-3.6-1.6-3.9-3.6-.2-1.6.6-2.8 1.5-4.1 1.5-2.2 2.3-3.3 2.9-5.3.6-1.9 1.7-3.4 3.3-4.6L14.3 4.2l4.7 2.6c.6-.9 1.3-1.9 2.1-2.9l2.1 3.4c7.4 1.4 11.4 7.6 11.3 16.1-.1 4.4-1.3 7.7-1.1 12.4Z',
    ],
    detail: 'M17.2 13.2l1.9-.9M10.7 21.8l.7-1M24.6 11.4c4 2.2 5.9 6.4 5.5 11.6-.2 3-.9 5.3-.9 8.4',
  },
  b: {
    body: [
      'M14.5 35.8c.7-4.3 4.3-5.4 4.7-9.6h6.6c.4 4.2 4 5.3 4.7 9.6Z',
      collarPath(7, 24.3, 1.4),
      'M22.5 8.6c4.5 3 7 6.5 7 10.2 0 2.4-1.1 4.4-2.8 5.5h-8.4c-1.7-1.1-2.8-3.1-2.8-5.5 0-3.7 2.5-7.2 7-10.2Z',
      discPath(22.5, 6.7, 2.5),
    ],
    detail: 'M26.6 13.2l-4 4.8',
  },
  r: {
    body: [
      'M15.4 32.8l1.5-15.4h11.2l1.5 15.4Z',
      'M14.6 31.2h15.8l1.5 4.6H13.1Z',
      'M14.2 14h16.6l-1.5 4.2H15.7Z',
      'M12.5 7.2h4.6v2.7h3.1V7.2h4.6v2.7h3.1V7.2h4.6v7.2h-20Z',
    ],
    detail: 'M17.3 21.4h10.4M16.3 29h12.4',
  },
  q: {
    body: [
      'M13.9 35.8c.9-4.8 4.6-5.8 4.8-11h7.6c.2 5.2 3.9 6.2 4.8 11Z',
      collarPath(7.6, 23.2, 1.5),
      'M15.8 23.2 10.6 11.8l5.7 4.3.4-7.3 3.7 6 2.1-7.5 2.1 7.5 3.7-6 .4 7.3 5.7-4.3-5.2 11.4Z',
      [
        discPath(10.4, 10.6, 1.9),
        discPath(16.6, 7.4, 1.9),
        discPath(22.5, 5.8, 2),
        discPath(28.4, 7.4, 1.9),
        discPath(34.6, 10.6, 1.9),
      ].join(''),
    ],
    detail: 'M17 20.4c3.6.8 7.4.8 11 0',
  },
  k: {
    body: [
      'M13.9 35.8c.9-4.8 4.6-5.8 4.8-11h7.6c.2 5.2 3.9 6.2 4.8 11Z',
      collarPath(7.6, 23.2, 1.5),
      'M16.4 23.2 13.5 14.2c-.4-1.3.5-2.3 1.8-2.1 1.9.3 3.5.2 4.9-.5 1.5-.8 3.1-.8 4.6 0 1.4.7 3 .8 4.9.5 1.3-.2 2.2.8 1.8 2.1l-2.9 9Z',
      'M21.1 2.6h2.8v2.7h2.7v2.8h-2.7v3.5h-2.8V8.1h-2.7V5.3h2.7Z',
    ],
    detail: 'M17 20.4c3.6.8 7.4.8 11 0',
  },
}
