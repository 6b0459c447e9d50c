import type { TextKey } from '#/core/i18n/translate'
import { loadLottie, reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'

interface MessageReaction {
  id: string
  glyph: string
  label: TextKey
}

/** The reactions to messages, in the order of display. `scripts/reactions.mjs` draws them. */
export const MESSAGE_REACTIONS: readonly MessageReaction[] = [
  { id: 'love', glyph: '❤️', label: 'react.love' },
  { id: 'like', glyph: '👍', label: 'react.like' },
  { id: 'joy', glyph: '😂', label: 'react.joy' },
  { id: 'fire', glyph: '🔥', label: 'react.fire' },
  { id: 'mind', glyph: '🤯', label: 'react.mind' },
  { id: 'sad', glyph: '😢', label: 'react.sad' },
  { id: 'pray', glyph: '🙏', label: 'react.pray' },
  { id: 'party', glyph: '🎉', label: 'react.party' },
]
export const DOUBLE_TAP_REACTION = 'love'

export const reactionById = (id: string): MessageReaction | undefined => MESSAGE_REACTIONS.find((reaction) => reaction.id === id)
export const reactionImage = (id: string): string => `/reactions/${id}.webp`
export const reactionLottie = (id: string): string => `/reactions/${id}.json`

const ANIMATIONS_AFTER_MS = 2000
let preloaded = false

/** Loads the pictures in advance, so that the first menu shows them at once. */
export function preloadReactions(): void {
  if (preloaded) return
  preloaded = true
  for (const { id } of MESSAGE_REACTIONS) new Image().src = reactionImage(id)
  if (!reactionsAnimate()) return
  setTimeout(() => {
    for (const { id } of MESSAGE_REACTIONS) loadLottie(reactionLottie(id)).catch(() => {})
  }, ANIMATIONS_AFTER_MS)
}
