import { createStore } from 'zustand'
import type { TextKey } from '#/core/i18n/translate'
import type { Identity } from '#/people/person'
import { useSoundsStore } from '../sounds/soundsStore'
import { type Composition, fromDraft, hasContent, newComposition, toDraft, toPostInput, withItem, withoutItem } from './composition'
import { type ComposeDraft, discardDraft, isDraftVideoLost, releaseItems, useDraftsStore, withoutVideos } from './draftsStore'
import type { Edited } from './MediaEditor'
import type { MediaItem } from './mediaItem'
import { isCurrentOwner, storageOwner } from './storageOwner'
import { UncutError } from './transcodeVideo'
import { publishPost } from './uploadQueue'
import type { Verdicts } from './useScreening'

/** What covers the screen. The editor and the preview stay with their item, even if another one becomes the current one meanwhile. */
type ComposeSheet = { kind: 'discard' } | { kind: 'preview' | 'editor'; item: string }

interface ComposeViewState {
  post: Composition
  /** First the user picks the pictures, then they make the post. */
  stage: 'pick' | 'make'
  /**
   * `open`: the user is working on the post. `sending`: its pictures are being cropped, after which it is published, or open again if that
   * fails. `left`: the user has saved or discarded it.
   */
  status: 'open' | 'sending' | 'published' | 'left'
  sheet: ComposeSheet | null
  /** Says what is missing in the opened draft. */
  notice: TextKey | null

  change: (changes: Partial<Composition>) => void
  addItem: (item: MediaItem) => void
  removeItem: (index: number) => void
  /** Goes on to the second step if the user has picked something. */
  finishPick: (count: number) => void
  openDraft: (draft: ComposeDraft) => void
  /** Covers the screen with the current item. */
  showItem: (kind: 'preview' | 'editor') => void
  finishEdit: (edited: Edited) => void
  /** Resolves to the reason if the post can't be published. */
  publish: (me: Identity, verdicts: Verdicts) => Promise<TextKey | null>
  /** Saves the post as the user's own draft. Resolves to false if there is no room for it. */
  saveDraft: () => Promise<boolean>
  discard: () => void
  /** Saves the post if the user may not return to it, because the system ends the app or a notification leads elsewhere. */
  putAside: () => Promise<void>
  /**
   * The same while the user goes on. Leaves the videos as they were last saved, unless there are new items, because videos may be large. Only
   * one unfinished post has its videos stored, and until this one is put aside, that may be another.
   */
  saveMeanwhile: (hasNewItems: boolean) => Promise<void>
  /** Must be called when the screen closes. */
  close: () => Promise<void>
}

/** The state of the screen on which a post is created. Whatever the user hasn't decided about becomes a draft. */
export function createComposeView(start: Partial<Composition> = {}) {
  const first = { ...newComposition(), ...start }
  const owner = storageOwner()
  const drafts = useDraftsStore.getState
  /** Resolves when the post has been saved for the last time. */
  let saving: Promise<unknown> = Promise.resolve()
  /** The id of the draft as which the post was last put aside. */
  let copy: string | undefined

  return createStore<ComposeViewState>()((set, get) => {
    /**
     * Saves one after another. Otherwise, an earlier version with a large video would be saved last. What the app saves is skipped if the user
     * has decided meanwhile, because it may lack the videos that they have saved.
     */
    function save(draft: ComposeDraft): Promise<boolean> {
      const saved = saving.then(() => (draft.auto && get().status === 'left') || drafts().save(draft))
      saving = saved
      return saved
    }
    /** Does nothing once the user has decided what happens to the post. */
    async function saveCopy(draft: ComposeDraft): Promise<void> {
      const { post, status } = get()
      const isDecided = status === 'published' || status === 'left'
      if (isDecided || !isCurrentOwner(owner)) return
      if (hasContent(post)) {
        copy = draft.id
        return void (await save({ ...draft, auto: true, of: post.opened }))
      }
      await saving
      // The user has removed everything since then.
      if (copy === post.draft) discardDraft(copy)
    }

    return {
      post: first,
      stage: 'pick',
      status: 'open',
      sheet: null,
      notice: null,

      change: (changes) => set(({ post }) => ({ post: { ...post, ...changes } })),
      addItem: (item) => set(({ post }) => ({ post: withItem(post, item) })),
      removeItem: (index) => {
        const { post, stage } = get()
        // A draft that is being saved may need the video.
        void saving.then(() => releaseItems(post.items.slice(index, index + 1)))
        set({ post: withoutItem(post, index), stage: post.items.length === 1 ? 'pick' : stage })
      },
      finishPick: (count) => {
        if (count) set({ stage: 'make', notice: null })
      },
      openDraft: (draft) => {
        const isLost = isDraftVideoLost(draft)
        const post = fromDraft(draft)
        const savedId = draft.auto ? draft.of : draft.id
        set({
          post: {
            ...post,
            items: post.items.filter(({ kind, url }) => kind === 'photo' || url),
            sound: draft.sound ? knownSound(draft.sound) : get().post.sound,
            draft: draft.auto ? draft.id : first.draft,
            opened: drafts().drafts.find(({ id }) => id === savedId)?.id,
          },
          notice: isLost ? 'compose.draft.lostBody' : draft.items.length ? null : 'compose.draft.textBody',
          stage: !isLost && draft.items.length ? 'make' : 'pick',
        })
      },
      showItem: (kind) => {
        const { items, current } = get().post
        if (items[current]) set({ sheet: { kind, item: items[current].id } })
      },
      finishEdit: (edited) => {
        const { post, sheet } = get()
        const isEdited = ({ id }: MediaItem) => sheet?.kind === 'editor' && id === sheet.item
        set({ post: { ...post, items: post.items.map((item) => (isEdited(item) ? { ...item, ...edited } : item)) }, sheet: null })
      },

      publish: async (me, verdicts) => {
        set({ status: 'sending' })
        try {
          const { post } = get()
          const input = await toPostInput(post, me, verdicts)
          // `publishPost` stores the videos. Here, they would replace those of another unfinished post.
          void saveCopy(withoutVideos(toDraft(post)))
          const isSafe = publishPost(input)
          set({ status: 'published' })
          if (post.sound) useSoundsStore.getState().noteUse(post.sound, me)
          void Promise.all([isSafe, saving]).then(() => {
            for (const id of [post.draft, post.opened]) if (id) drafts().remove(id)
          })
          return null
        } catch (error) {
          set({ status: 'open' })
          return error instanceof UncutError ? 'compose.cantCut' : 'compose.failed'
        }
      },
      saveDraft: async () => {
        const { post } = get()
        if (!(await save({ ...toDraft(post), id: post.opened ?? post.draft }))) return false
        set({ status: 'left' })
        if (post.opened) void saving.then(() => drafts().remove(post.draft))
        return true
      },
      discard: () => {
        set({ status: 'left' })
        void saving.then(() => discardDraft(get().post.draft))
      },
      putAside: () => saveCopy(toDraft(get().post)),
      saveMeanwhile: (hasNewItems) => {
        const draft = toDraft(get().post)
        const hasOther = drafts().drafts.some(({ id, auto, items }) => auto && id !== draft.id && items.some(({ url }) => url))
        return saveCopy(hasNewItems && !hasOther ? draft : withoutVideos(draft))
      },
      close: async () => {
        await get().putAside()
        const { post, status } = get()
        // The upload needs the videos of a published post.
        if (status === 'open' || status === 'left') releaseItems(post.items)
      },
    }
  })
}

export type ComposeView = ReturnType<typeof createComposeView>

/** The id of a sound that can still be used. Recorded ones are lost when the app closes. */
export const knownSound = (id: string | null | undefined): string | undefined => (id ? useSoundsStore.getState().byId[id]?.id : undefined)
