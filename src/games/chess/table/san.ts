type MoveSound = 'mate' | 'check' | 'castle' | 'promote' | 'capture' | 'move'

/** What a move sounds like: the strongest that it does. */
export function sanSoundKind(san: string): MoveSound {
  if (san.includes('#')) return 'mate'
  if (san.includes('+')) return 'check'
  if (san.startsWith('O-O')) return 'castle'
  if (san.includes('=')) return 'promote'
  return san.includes('x') ? 'capture' : 'move'
}

/** The white signs stand for both colours. */
export const FIGURINES: Record<string, string> = { K: '♔', Q: '♕', R: '♖', B: '♗', N: '♘' }

/** A move with drawn pieces in place of their letters, which differ from language to language. */
export const figurineSan = (san: string): string => san.replace(/^[KQRBN]|(?<==)[QRBN]/g, (letter) => FIGURINES[letter]!)
