import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useMePerson } from '#/account/ownIdentity'
import { useMyProfileSummary } from '#/account/useMyProfileSummary'
import { useSanctionGuard } from '#/core/access/sanctionSheet'
import { useBackClose } from '#/core/device/backStack'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { onBackground } from '#/lib/foreground'
import { newId } from '#/lib/newId'
import { useProfileStore } from '#/people/profileStore'
import { takeLevelShareImage } from '#/rewards/level/levelShareImage'
import { warmScreening } from '#/safety/screening/screenMedia'
import { useConfirm } from '#/ui/kit/useConfirm'
import { useLeaveTo } from '#/ui/kit/useLeaveTo'
import { useSoundsStore } from '../sounds/soundsStore'
import { ComposePreview } from './ComposePreview'
import { type Composition, fromDraft, toDraft, toPostInput, withItem, withoutItem } from './composition'
import { DiscardSheet } from './DiscardSheet'
import { type ComposeDraft, discardDraft, isDraftVideoLost, newDraftId, useDraftsStore, withoutVideos } from './draftsStore'
import { MakeStage } from './MakeStage'
import { type Edited, MediaEditor } from './MediaEditor'
import { frameShape, revokeMediaItem } from './mediaItem'
import { resetRollState } from './mediaRoll'
import { PickStage } from './PickStage'
import { NO_POLL } from './poll'
import { isCurrentOwner, storageOwner } from './storageOwner'
import { UncutError } from './transcodeVideo'
import { publishPost } from './uploadQueue'
import { useMediaPicks } from './useMediaPicks'
import { useScreening } from './useScreening'
import './compose.css'

/** Loaded in advance, because it has to show what happens to the post even if the network fails before. */
const loadPill = () => void import('./UploadPill').catch(() => {})

/** Creates a post: first its pictures, then the text and everything else. */
export function ComposeScreen() {
  const t = useT()
  const me = useMePerson()
  const { city } = useMyProfileSummary()
  const cityId = useProfileStore(({ place }) => place.cityId) ?? undefined
  const [given] = useState(takeLevelShareImage)
  const [query] = useSearchParams()
  const soundOf = (id = '') => useSoundsStore.getState().byId[id]
  const [sound, setSound] = useState(() => soundOf(query.get('sound') ?? undefined))
  /** The id under which the app saves a new post. */
  const [newDraft] = useState(newDraftId)
  /** The user's own draft that they have opened. It changes only if they save it again. */
  const [opened, setOpened] = useState<string | null>(null)
  const [post, setPost] = useState<Composition>(() => ({
    items: [],
    current: 0,
    caption: given?.caption ?? '',
    tags: [],
    place: city ? { id: cityId, name: city } : undefined,
    poll: NO_POLL,
    draft: newDraft,
  }))
  const change = (changes: Partial<Composition>) => setPost((before) => ({ ...before, ...changes }))
  const [stage, setStage] = useState<'pick' | 'make'>('pick')
  /** Stays with this item, even if another one becomes the current one meanwhile. */
  const [over, setOver] = useState<{ kind: 'preview' | 'editor'; item: string } | null>(null)
  const [discarding, setDiscarding] = useState(false)
  const [sending, setSending] = useState(false)
  const [notice, setNotice] = useState<TextKey | null>(null)

  const { items, current } = post
  const lookAt = (kind: 'preview' | 'editor') => items[current] && setOver({ kind, item: items[current].id })
  const shown = items.find(({ id }) => id === over?.item)
  const alone = items.length === 1
  const { input, ...picks } = useMediaPicks(items.length, (item) => setPost((before) => withItem(before, item)))
  const screening = useScreening(items)
  const drafts = useDraftsStore((kept) => kept.drafts)
  const unsaved = items.length > 0 || post.caption.trim() !== ''
  const leave = useLeaveTo('/explore')
  const barred = useSanctionGuard('post', leave)
  useSanctionGuard(barred ? null : 'media', leave)
  const [ask, question] = useConfirm()

  /** URLs of the videos that are still needed after this screen has closed. */
  const kept = useRef(new Set<string>())
  const keepVideos = () => {
    for (const { url } of items) if (url) kept.current.add(url)
  }

  const [owner] = useState(storageOwner)
  /** The user has decided what happens to the post. */
  const isSettled = useRef(false)
  const saving = useRef<Promise<unknown>>(Promise.resolve())
  const draftNow = (): ComposeDraft => ({ ...toDraft(post), sound: sound?.id })
  /**
   * Saves the post as a draft if the user may not return to this screen, because the system ends the app or a notification leads elsewhere.
   */
  const putAside = useEffectEvent(async (draft = draftNow()) => {
    if (!unsaved || isSettled.current || !isCurrentOwner(owner)) return
    keepVideos()
    saving.current = useDraftsStore.getState().save({ ...draft, auto: true, of: opened ?? undefined })
    await saving.current
  })
  useEffect(() => onBackground(() => putAside()), [])
  // If the user has removed everything again, the draft is deleted.
  const isEmptied = !unsaved && drafts.some(({ id }) => id === newDraft)
  useEffect(() => {
    if (isEmptied) discardDraft(newDraft)
  }, [isEmptied, newDraft])

  const latest = useRef(items)
  useEffect(() => {
    latest.current = items
  }, [items])
  useEffect(() => {
    void useDraftsStore.getState().load()
    warmScreening()
    loadPill()
    const needed = kept.current
    return () => {
      void putAside()
      for (const item of latest.current) if (item.url && !needed.has(item.url)) revokeMediaItem(item)
      resetRollState()
    }
  }, [])

  const settle = (taken: number) => {
    if (!taken) return
    setNotice(null)
    setStage('make')
  }
  const takeGiven = useEffectEvent(async () => {
    if (given) settle(await picks.takeFiles([given.file]))
  })
  useEffect(() => void takeGiven(), [])

  // An item that breaks the rules or is damaged is brought into view once. After that, the user can look at any item.
  const blocked = (screening.blocked ?? screening.damaged)?.id
  const showBlocked = useEffectEvent(() => change({ current: items.findIndex(({ id }) => id === blocked) }))
  useEffect(() => {
    if (blocked) showBlocked()
  }, [blocked])

  function back(): void {
    if (sending) return
    if (stage === 'make') setStage('pick')
    else if (unsaved) setDiscarding(true)
    else leave()
  }
  useBackClose(stage === 'make' || unsaved, back)

  function removeItem(index: number): void {
    picks.setError(null)
    const item = items[index]
    // The video still belongs to the draft.
    if (!kept.current.has(item?.url ?? '')) revokeMediaItem(item)
    setPost((before) => withoutItem(before, index))
    if (alone) setStage('pick')
  }

  function openDraft(draft: ComposeDraft): void {
    const lost = isDraftVideoLost(draft)
    const begun = { ...fromDraft(draft), draft: draft.auto ? draft.id : newDraft }
    for (const { url } of draft.items) if (url) kept.current.add(url)
    setPost(lost ? { ...begun, items: begun.items.filter(({ kind, url }) => kind === 'photo' || url) } : begun)
    const savedId = draft.auto ? draft.of : draft.id
    setOpened(drafts.find(({ id }) => id === savedId)?.id ?? null)
    setNotice(lost ? 'compose.draft.lostBody' : draft.items.length ? null : 'compose.draft.textBody')
    if (draft.sound) setSound(soundOf(draft.sound))
    if (!lost && draft.items.length) setStage('make')
  }

  function finishEdit(edited: Edited): void {
    setPost((before) => ({ ...before, items: before.items.map((item) => (item.id === shown?.id ? { ...item, ...edited } : item)) }))
    setOver(null)
  }

  async function send(): Promise<void> {
    const made = await toPostInput(post, me, screening.verdicts, sound?.id)
    keepVideos()
    // `publishPost` stores the videos. Here, they would replace those of another unfinished post.
    void putAside(withoutVideos(draftNow()))
    const isSafe = publishPost(made)
    isSettled.current = true
    if (sound) useSoundsStore.getState().noteUse(sound.id, me)
    void Promise.all([isSafe, saving.current]).then(() => {
      for (const id of [post.draft, opened]) if (id) useDraftsStore.getState().remove(id)
    })
    haptic('success')
    leave()
  }
  async function publish(): Promise<void> {
    setSending(true)
    await send().catch((error) => {
      haptic('error')
      picks.setError(t(error instanceof UncutError ? 'compose.cantCut' : 'compose.failed'))
      setSending(false)
    })
  }

  async function saveDraft(): Promise<boolean> {
    const { save, remove } = useDraftsStore.getState()
    if (!(await save({ ...draftNow(), id: opened ?? post.draft }))) return false
    isSettled.current = true
    keepVideos()
    if (opened) void saving.current.then(() => remove(post.draft))
    haptic('success')
    leave()
    return true
  }

  async function deleteDraft(id: string): Promise<void> {
    const sure = { title: t('compose.draft.delete'), text: t('compose.draft.deleteWhat'), confirm: t('compose.draft.deleteYes') }
    if (await ask({ ...sure, danger: true })) discardDraft(id)
  }

  return (
    <>
      {/* Changes made while the pictures are being cropped wouldn't be published. */}
      <div data-fresh={stage} className="contents" inert={sending}>
        {stage === 'pick' ? (
          <PickStage
            picks={picks}
            items={items}
            // Opening a draft would replace everything, so none is offered while there is unsaved work.
            drafts={unsaved ? [] : drafts}
            notice={notice}
            onClose={back}
            onTaken={settle}
            onShot={(cover) => {
              setPost((before) => withItem(before, { id: newId(), kind: 'photo', cover }))
              settle(1)
            }}
            onDraft={openDraft}
            onDeleteDraft={deleteDraft}
            onShow={(index) => {
              change({ current: index })
              setStage('make')
            }}
            onRemove={removeItem}
            onContinue={() => setStage('make')}
          />
        ) : (
          <MakeStage
            post={post}
            onChange={(changes) => {
              picks.setError(null)
              change(changes)
            }}
            screening={screening}
            busy={picks.busy || sending}
            error={picks.error}
            onBack={back}
            onEdit={() => lookAt('editor')}
            onPreview={() => lookAt('preview')}
            onRemove={removeItem}
            onPublish={publish}
          />
        )}
      </div>
      <input
        ref={input}
        type="file"
        accept="image/*,video/*"
        multiple
        hidden
        onChange={async ({ currentTarget }) => {
          const files = [...(currentTarget.files ?? [])]
          currentTarget.value = ''
          settle(await picks.takeFiles(files))
        }}
      />
      {over?.kind === 'editor' && shown && (
        <MediaEditor media={shown} shape={frameShape(shown, alone)} onDone={finishEdit} onClose={() => setOver(null)} />
      )}
      {over?.kind === 'preview' && shown && (
        <ComposePreview
          media={shown}
          shape={frameShape(shown, alone)}
          author={me}
          caption={post.caption}
          place={post.place?.name}
          tags={post.tags}
          sound={sound?.id}
          onClose={() => setOver(null)}
        />
      )}
      <DiscardSheet
        open={discarding}
        onClose={() => setDiscarding(false)}
        isDraft={opened !== null}
        onKeep={saveDraft}
        onDiscard={() => {
          haptic('warning')
          isSettled.current = true
          void saving.current.then(() => discardDraft(post.draft))
          leave()
        }}
      />
      {question}
    </>
  )
}
