import { create } from 'zustand'
import type { Bilingual } from '#/core/i18n/locale'
import { createFileUrl, fileOfUrl } from '#/core/media/videoFiles'
import type { UnsentData } from '#/core/session/leaving'
import { openDatabase } from '#/core/storage/openDatabase'
import { onUserLeft } from '#/core/storage/persistedStore'
import { readJson, removeText } from '#/core/storage/storedText'
import { newId } from '#/lib/newId'
import { fieldsOf, optionalList, textOf } from '#/lib/readFields'
import { type Person, storedPeople } from '#/people/person'
import { type MediaItem, revokeMediaItem } from './mediaItem'
import { loadOwnEntries, storageOwner } from './storageOwner'

/** Drafts saved by the user and drafts saved by the app are counted separately. */
export const MAX_DRAFTS = 20

/** An unfinished post that was saved. It has pictures, or at least a text or a poll. */
export interface ComposeDraft {
  id: string
  /** When it was saved. */
  at: number
  items: MediaItem[]
  caption: string
  ask?: { question: string; options: string[] }
  place?: Bilingual
  cityId?: string
  tags: Person[]
  /** The id of a sound. */
  sound?: string
  /** Saved by the app when the user left it, and not by the user. */
  auto?: true
  /** The id of the user's own draft that such a post continues. */
  of?: string
}

/** In a database, because twenty drafts with their pictures would fill the local storage that all other stores need. */
const database = openDatabase('kv-drafts', 'drafts')
/** The keys of entries with videos begin with this. Of the drafts saved by the app, only the last one has such an entry. */
const VIDEOS = 'videos'
const AUTO_VIDEOS = 'videos auto'
/** The videos of all drafts would fill the phone. So the user's latest drafts keep theirs, up to this total. */
const MAX_VIDEO_BYTES = 300 * 1024 ** 2
interface KeptVideos {
  owner: string | null
  draft: string
  /** When the draft was saved. Missing in entries of earlier versions. */
  at?: number
  /** By the ids of their items. */
  files: Record<string, Blob>
}

/** Moves the drafts of earlier versions of the app, which have a single item, out of the local storage. Their pictures nearly fill it. */
async function importEarlierDrafts(): Promise<void> {
  const name = 'kv.drafts'
  const { drafts } = fieldsOf(fieldsOf(readJson(name)).state)
  const entries = optionalList(drafts, ({ kind, cover, duration, ...draft }): [string, unknown] => {
    const id = String(draft.id)
    return [id, { owner: storageOwner(), draft: { ...draft, items: [{ id, kind, cover, duration }] } }]
  })
  if (entries.length && (await database.write(entries))) removeText(name)
}

interface DraftsState {
  /** Newest first. */
  drafts: readonly ComposeDraft[]
  /** Loads the stored drafts. */
  load: () => Promise<void>
  /** Returns false if there is no room for it on this phone. */
  save: (draft: ComposeDraft) => Promise<boolean>
  remove: (id: string) => void
}

export const newDraftId = (): string => `d${newId()}`

/** After a restart, only the latest drafts still have their videos. */
export const isDraftVideoLost = ({ items }: ComposeDraft): boolean => items.some(({ kind, url }) => kind === 'video' && !url)
export const withoutVideos = (draft: ComposeDraft): ComposeDraft => ({ ...draft, items: draft.items.map(({ url: _, ...item }) => item) })

/** Videos of the previous user's drafts, until it is clear whether the drafts also belong to the current one. */
const videosLeft = new Map<string, MediaItem>()
function withVideos(draft: ComposeDraft, files: Partial<KeptVideos['files']>): ComposeDraft {
  const items = draft.items.map((item): MediaItem => {
    const { url } = videosLeft.get(item.id) ?? {}
    videosLeft.delete(item.id)
    if (url) return { ...item, url }
    const file = files[item.id]
    return file ? { ...item, url: createFileUrl(file), owned: true } : item
  })
  return { ...draft, items }
}

/** The database entry with a draft's videos, if it has any. */
async function videosOf({ id, at, items, auto }: ComposeDraft): Promise<[key: string, value: KeptVideos][]> {
  const files: KeptVideos['files'] = {}
  for (const item of items) {
    // A video that can't be read any more is lost.
    const file = item.url && (await Promise.resolve(fileOfUrl(item.url)).catch(() => null))
    if (file) files[item.id] = file
  }
  return Object.keys(files).length ? [[auto ? AUTO_VIDEOS : `${VIDEOS} ${id}`, { owner: storageOwner(), draft: id, at, files }]] : []
}

const storedVideos = async () => (await database.read(IDBKeyRange.bound(VIDEOS, `${VIDEOS}~`))) as [key: string, value: KeptVideos][]

async function dropVideos(id: string): Promise<void> {
  const keys = (await storedVideos()).flatMap(([key, { draft }]) => (draft === id ? key : []))
  if (keys.length) await database.write([], keys)
}

const sizeOf = ({ files }: KeptVideos): number => Object.values(files).reduce((sum, { size }) => sum + size, 0)

/** The keys of videos that these replace: copies of them and, if there are too many, those of the user's oldest drafts. */
async function replacedVideos([key, videos]: [key: string, value: KeptVideos]): Promise<string[]> {
  let total = sizeOf(videos)
  const others = (await storedVideos()).filter(([other]) => other !== key).sort(([, a], [, b]) => (b.at ?? 0) - (a.at ?? 0))
  return others.flatMap(([other, stored]) => {
    // When the user saves what the app has saved before, the same videos would be stored twice.
    if (stored.draft === videos.draft) return other
    if (key === AUTO_VIDEOS || other === AUTO_VIDEOS) return []
    total += sizeOf(stored)
    return total > MAX_VIDEO_BYTES ? other : []
  })
}

/** The drafts of the same kind as this one: saved by the user, or saved by the app. */
const draftsOfSameKind = (drafts: readonly ComposeDraft[], { auto }: Pick<ComposeDraft, 'auto'>) =>
  drafts.filter((draft) => !draft.auto === !auto)

/** Whether saving another draft would delete the user's oldest one. */
export const useIsDraftsFull = (): boolean => useDraftsStore(({ drafts }) => draftsOfSameKind(drafts, {}).length >= MAX_DRAFTS)

export const useDraftsStore = create<DraftsState>()((set, get) => ({
  drafts: [],
  load: async () => {
    const before = get().drafts
    await importEarlierDrafts()
    const entries = await loadOwnEntries(database)
    const files = Object.assign({}, ...entries.map(([, value]) => fieldsOf(value).files)) as KeptVideos['files']
    const found = entries.flatMap(([, value]) => {
      const draft = fieldsOf(value).draft as ComposeDraft | undefined
      // The user may have deleted one of them meanwhile.
      const isKnown = [...before, ...get().drafts].some(({ id }) => id === draft?.id)
      if (isKnown || !textOf(draft?.id) || !(draft?.items?.length || draft?.caption || draft?.ask)) return []
      return [withVideos({ ...draft, tags: storedPeople(draft.tags) }, files)]
    })
    for (const item of videosLeft.values()) revokeMediaItem(item)
    videosLeft.clear()
    set(({ drafts }) => {
      const others = found.filter(({ id }) => !drafts.some((draft) => draft.id === id))
      return { drafts: [...drafts, ...others].sort((a, b) => b.at - a.at) }
    })
  },
  save: async (draft) => {
    const entry: [string, unknown] = [draft.id, { owner: storageOwner(), draft: withoutVideos(draft) }]
    const videos = await videosOf(draft)
    const replaced = videos[0] ? await replacedVideos(videos[0]) : []
    // If the videos don't fit, the app still saves the rest, because it can't ask the user.
    const isSaved = (await database.write([entry, ...videos], replaced)) || (draft.auto && (await database.write([entry])))
    if (!isSaved) return false
    // The user may have removed them from the draft.
    if (!draft.auto && draft.items.every(({ kind }) => kind === 'photo')) await dropVideos(draft.id)
    set(({ drafts }) => ({ drafts: [draft, ...drafts.filter(({ id }) => id !== draft.id)] }))
    for (const { id } of draftsOfSameKind(get().drafts, draft).slice(MAX_DRAFTS)) get().remove(id)
    return true
  },
  remove: (id) => {
    void database.write([], [id])
    void dropVideos(id)
    set(({ drafts }) => ({ drafts: drafts.filter((draft) => draft.id !== id) }))
  },
}))

// `resetPerUser` would drop the drafts before their videos are set aside. Drafts that move to the next account are loaded again there.
onUserLeft(() => {
  const videos = useDraftsStore.getState().drafts.flatMap(({ items }) => items.filter(({ url }) => url))
  useDraftsStore.setState({ drafts: [] })
  for (const item of videos) videosLeft.set(item.id, item)
  if (videos.length) setTimeout(() => useDraftsStore.getState().load())
})

export const unsentPostDrafts: UnsentData = {
  called: 'leave.drafts',
  joins: true,
  count: async () => {
    await useDraftsStore.getState().load()
    return useDraftsStore.getState().drafts.length
  },
}

/** Releases the videos of items, except for those that a draft has. */
export function releaseItems(items: readonly MediaItem[]): void {
  const needed = useDraftsStore.getState().drafts.flatMap((draft) => draft.items.map(({ url }) => url))
  for (const item of items) if (!needed.includes(item.url)) revokeMediaItem(item)
}

/** Deletes a draft and its videos, except for those that it shares with the draft from which it was made. */
export function discardDraft(id: string): void {
  const { drafts, remove } = useDraftsStore.getState()
  remove(id)
  releaseItems(drafts.find((draft) => draft.id === id)?.items ?? [])
}
