import { create } from 'zustand'
import { fileAt, showFile } from '#/core/media/videoFiles'
import type { UnsentData } from '#/core/net/leaving'
import { newId } from '#/lib/newId'
import { openDatabase } from '#/lib/openDatabase'
import { onUserLeft } from '#/lib/persistedStore'
import { fieldsOf, textOf } from '#/lib/readFields'
import type { Person } from '#/people/person'
import type { Bilingual } from '#/ui/i18n/locale'
import { keptFor, readOwn } from './keptFor'
import { type MediaItem, revokeMediaItem } from './mediaItem'

const MAX_DRAFTS = 20

/** An unfinished post that was saved. It has pictures, or at least a text. */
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
}

/** In a database, because twenty drafts with their pictures would fill the local storage that all other stores need. */
const database = openDatabase('kv-drafts', 'drafts')
/** The entry with the videos of the draft that was saved last. Those of all twenty drafts would fill the phone. */
const VIDEOS = 'videos'
interface KeptVideos {
  owner: string | null
  draft: string
  /** By the ids of their items. */
  files: Record<string, Blob>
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

/** Only the draft that was saved last still has its videos after a restart. */
export const isDraftVideoLost = ({ items }: ComposeDraft): boolean => items.some(({ kind, url }) => kind === 'video' && !url)
const withoutVideos = (draft: ComposeDraft): ComposeDraft => ({ ...draft, items: draft.items.map(({ url: _, ...item }) => item) })

/** Videos of the previous user's drafts, until it is clear whether the drafts also belong to the current one. */
const videosLeft = new Map<string, MediaItem>()
function withVideos(draft: ComposeDraft, files: Partial<KeptVideos['files']>): ComposeDraft {
  const items = draft.items.map((item): MediaItem => {
    const { url } = videosLeft.get(item.id) ?? {}
    videosLeft.delete(item.id)
    if (url) return { ...item, url }
    const file = files[item.id]
    return file ? { ...item, url: showFile(file), owned: true } : item
  })
  return { ...draft, items }
}

async function keepVideos({ id, items }: ComposeDraft): Promise<void> {
  const files: KeptVideos['files'] = {}
  for (const item of items) {
    // A video that can't be read any more is lost.
    const file = item.url && (await Promise.resolve(fileAt(item.url)).catch(() => null))
    if (file) files[item.id] = file
  }
  if (Object.keys(files).length) await database.write([[VIDEOS, { owner: keptFor(), draft: id, files } satisfies KeptVideos]])
}

async function dropVideos(draft: string): Promise<void> {
  const [entry] = await database.read(IDBKeyRange.only(VIDEOS))
  if (fieldsOf(entry?.[1]).draft === draft) await database.write([], [VIDEOS])
}

export const useDraftsStore = create<DraftsState>()((set, get) => ({
  drafts: [],
  load: async () => {
    const own = await readOwn(database)
    const { files } = fieldsOf(own.find(([key]) => key === VIDEOS)?.[1]) as Partial<KeptVideos>
    const found = own.flatMap(([, value]) => {
      const draft = fieldsOf(value).draft as ComposeDraft | undefined
      const isKnown = get().drafts.some(({ id }) => id === draft?.id)
      return !isKnown && textOf(draft?.id) && (draft?.items?.length || draft?.caption) ? [withVideos(draft, files ?? {})] : []
    })
    for (const item of videosLeft.values()) revokeMediaItem(item)
    videosLeft.clear()
    set(({ drafts }) => {
      const others = found.filter(({ id }) => !drafts.some((draft) => draft.id === id))
      return { drafts: [...drafts, ...others].sort((a, b) => b.at - a.at) }
    })
  },
  save: async (draft) => {
    if (!(await database.write([[draft.id, { owner: keptFor(), draft: withoutVideos(draft) }]]))) return false
    const drafts = [draft, ...get().drafts.filter(({ id }) => id !== draft.id)]
    for (const { id } of drafts.slice(MAX_DRAFTS)) get().remove(id)
    set({ drafts: drafts.slice(0, MAX_DRAFTS) })
    await keepVideos(draft)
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

export const draftsWait: UnsentData = {
  called: 'leave.drafts',
  joins: true,
  count: async () => {
    await useDraftsStore.getState().load()
    return useDraftsStore.getState().drafts.length
  },
}

/** Deletes a draft and its videos. */
export function discardDraft(id: string): void {
  const { drafts, remove } = useDraftsStore.getState()
  drafts.find((draft) => draft.id === id)?.items.forEach(revokeMediaItem)
  remove(id)
}
