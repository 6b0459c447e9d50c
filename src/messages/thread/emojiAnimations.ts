import { create } from 'zustand'
import { useLoad } from '#/core/net/reading/useLoad'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, itemsOf, optionalList, textOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'

export interface AnimatedEmojiSet {
  set: string
  /** The name of each animation, with its emoji. */
  items: (readonly [code: string, char: string])[]
  /** URL of an animation, with `{code}` in place of its name. */
  src: string
}

interface AnimatedEmojiState {
  body: AnimatedEmojiSet | null
}

function readSet(value: unknown): AnimatedEmojiSet | null {
  const { set, items, src } = fieldsOf(value)
  if (!textOf(src)) return null
  const pairs = itemsOf(items).flatMap((item) => {
    const [code, char] = optionalList<string>(item, 'string')
    return code && char ? [[code, char] as const] : []
  })
  return { set: textOf(set) ?? '', items: pairs, src: src as string }
}

/** The server's set of animated emoji, stored for the next start. */
const useAnimatedEmojiStore = create<AnimatedEmojiState>()(
  persisted(() => ({ body: null }) as AnimatedEmojiState, {
    name: 'kv.stickers.v1',
    scope: 'phone',
    isCache: true,
    read: ({ body }) => ({ body: readSet(body) }),
  }),
)

const FRESH_MS = MINUTE
let readAt = Number.NEGATIVE_INFINITY

export const refreshAnimatedEmoji = dedupe(async () => {
  if (performance.now() - readAt < FRESH_MS) return
  const response = await apiRequest('/emoji/animated', { reads: [] }).catch((error) => {
    // A server without this set isn't asked again for each message.
    if (!isRefusal(error)) throw error
  })
  readAt = performance.now()
  const body = readSet(fieldsOf(response).data)
  if (body) useAnimatedEmojiStore.setState({ body })
})

export function useAnimatedEmoji(): AnimatedEmojiSet | null {
  useLoad(refreshAnimatedEmoji, [])
  return useAnimatedEmojiStore(({ body }) => body)
}

const withoutVariationSelector = (char: string) => char.replaceAll('\uFE0F', '')

let index: { of: AnimatedEmojiSet; codes: Map<string, string> } | null = null

/** URL of the animation with this name. */
export function animatedEmojiSrc(code: string): string | null {
  const { body } = useAnimatedEmojiStore.getState()
  return body ? body.src.replace('{code}', encodeURIComponent(code)) : null
}

/** URL of the animation for an emoji. */
export function animationOf(char: string): string | null {
  const { body } = useAnimatedEmojiStore.getState()
  if (!body) return null
  if (index?.of !== body) index = { of: body, codes: new Map(body.items.map(([code, emoji]) => [withoutVariationSelector(emoji), code])) }
  const code = index.codes.get(withoutVariationSelector(char))
  return code === undefined ? null : animatedEmojiSrc(code)
}
