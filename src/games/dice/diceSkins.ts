/** The look of the user's die, in all games with dice. */
export interface DiceSkin {
  id: string
  face: string
  edge: string
  pip: string
  price: number
}

/** In the shop's order. */
export const DICE_SKINS: readonly DiceSkin[] = [
  { id: 'ivory', face: '#f5efe2', edge: '#cdc2ad', pip: '#23201a', price: 0 },
  { id: 'obsidian', face: '#20232b', edge: '#0d0f14', pip: '#e8eef7', price: 450 },
  { id: 'amber', face: '#f0a83a', edge: '#a3611a', pip: '#3a1f05', price: 750 },
  { id: 'jade', face: '#4e8f74', edge: '#22513f', pip: '#eaf3ec', price: 1200 },
]

export const diceSkinOf = (id: string): DiceSkin => DICE_SKINS.find((skin) => skin.id === id) ?? DICE_SKINS[0]!

export const dieSkinStyle = ({ face, edge, pip }: DiceSkin): Record<string, string> => ({
  '--kv-die-face': face,
  '--kv-die-edge': edge,
  '--kv-die-pip': pip,
})
