import { chosenCity } from '#/account/chosenCity'
import { useProfileStore } from '#/account/profileStore'
import { serverNow } from '#/core/clock/serverClock'
import type { Bilingual } from '#/core/i18n/locale'
import type { City } from '#/core/text/cities'
import type { Identity, Person } from '#/people/person'
import { type ComposeDraft, newDraftId } from './draftsStore'
import type { MediaItem } from './mediaItem'
import { begunPoll, finishedPoll, NO_POLL, openPoll, type PollDraft } from './poll'
import { postAuthor } from './postAuthor'
import { checkOf, type PostFrameInput, type PostInput, toFrame } from './postInput'
import type { Verdicts } from './useScreening'

/** A post while it is being created. */
export interface Composition {
  items: readonly MediaItem[]
  /** Index of the item that is shown large. */
  current: number
  caption: string
  tags: Person[]
  /** Without an id, it is the author's own city. The post then follows their profile, also when they hide it there. */
  place?: { id?: string; name: Bilingual }
  poll: PollDraft
  /** The id of the library's sound with which the user began. The server can't keep it yet, so others hear the clip's own sound. */
  sound?: string
  /** The id under which the app saves it, even if it hasn't been saved yet. */
  draft: string
  /** The id of the user's own draft that they have opened. It changes only if they save it again. */
  opened?: string
}

function ownPlace(): Composition['place'] {
  const city = chosenCity(useProfileStore.getState())
  return city && { name: city.name }
}

/** The place of a post after the user has picked this city. */
export const placeAt = ({ id, name }: City): Composition['place'] =>
  id === chosenCity(useProfileStore.getState())?.id ? ownPlace() : { id, name }

/** An empty post in the user's city. */
export const newComposition = (): Composition => ({
  items: [],
  current: 0,
  caption: '',
  tags: [],
  place: ownPlace(),
  poll: NO_POLL,
  draft: newDraftId(),
})

export const hasContent = ({ items, caption, poll }: Composition): boolean =>
  items.length > 0 || caption.trim() !== '' || begunPoll(poll) !== undefined

export const withItem = (post: Composition, item: MediaItem): Composition => ({
  ...post,
  items: [...post.items, item],
  current: post.items.length,
})

export function withoutItem(post: Composition, index: number): Composition {
  const items = post.items.filter((_, k) => k !== index)
  return { ...post, items, current: Math.max(0, Math.min(items.length - 1, post.current - (index < post.current ? 1 : 0))) }
}

/** Converts the post for publishing. Rejects if an item can't be cropped or trimmed as shown. */
export async function toPostInput(
  { items, caption, tags, place, poll, sound }: Composition,
  me: Identity,
  verdicts: Verdicts,
): Promise<PostInput> {
  const frames: PostFrameInput[] = []
  // One after another, because cropping a phone's photo takes fifty megabytes.
  for (const item of items) frames.push(await toFrame(item, items.length === 1, checkOf(verdicts[item.id])))
  return {
    author: postAuthor(me),
    frames,
    caption: caption.trim(),
    ask: finishedPoll(poll),
    place: place?.name,
    cityId: place?.id,
    tags,
    sound: sound ? { id: sound, offset: 0 } : undefined,
  }
}

export const toDraft = ({ items, caption, tags, place, poll, sound, draft }: Composition): ComposeDraft => ({
  id: draft,
  at: serverNow(),
  items: [...items],
  caption: caption.trim(),
  ask: finishedPoll(poll) ?? begunPoll(poll),
  place: place?.name,
  cityId: place?.id,
  tags,
  sound,
})

export const fromDraft = ({ id, items, caption, tags, place, cityId, ask, sound }: ComposeDraft): Composition => ({
  items,
  current: 0,
  caption,
  tags,
  place: cityId && place ? { id: cityId, name: place } : place && ownPlace(),
  poll: ask ? openPoll(ask) : NO_POLL,
  sound,
  draft: id,
})
