interface ChatSkin {
  id: string
  /** New in this version. */
  fresh?: true
}

/** The colour schemes for conversations, in the order of display. `skins.css` contains their colours. */
export const CHAT_SKINS = [
  { id: 'default' },
  { id: 'ocean' },
  { id: 'sunset' },
  { id: 'forest' },
  { id: 'plum' },
  { id: 'sand' },
  { id: 'rose' },
  { id: 'slate' },
  { id: 'ink' },
  { id: 'midnight', fresh: true },
  { id: 'citrus', fresh: true },
  { id: 'mint', fresh: true },
] as const satisfies readonly ChatSkin[]

export const FRESH_SKINS = CHAT_SKINS.filter((skin) => 'fresh' in skin).length

export const CHAT_PATTERNS = ['none', 'doodle', 'stars'] as const

interface Look {
  skin?: string | null
  pattern?: string | null
}

/** Attributes that give an element this look. */
export const lookMarks = ({ skin, pattern }: Look) => ({
  'data-skin': skin && skin !== 'default' ? skin : undefined,
  'data-pattern': pattern || 'none',
})
