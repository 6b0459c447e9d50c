type MoveSound = 'mate' | 'check' | 'castle' | 'promote' | 'capture' | 'move'

/** The sound of a move. If several apply, the most important one. */
export function sanSoundKind(san: string): MoveSound {
  if (san.includes('#')) return 'mate'
  if (san.includes('+')) return 'check'
  if (san.startsWith('O-O')) return 'castle'
  if (san.includes('=')) return 'promote'
  return san.includes('x') ? 'capture' : 'move'
}

/** The outlined symbols are used for both colours. */
export const FIGURINES: Record<string, string> = { K: '♔', Q: '♕', R: '♖', B: '♗', N: '♘' }

/** A move with piece symbols instead of letters, which differ between languages. */
export const figurineSan = (san: string): string => san.replace(/^[KQRBN]|(?<==)[QRBN]/g, (letter) => FIGURINES[letter]!)
