import { Clock, Eye, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Navigate } from 'react-router'
import { useIsMe } from '#/account/ownIdentity'
import { useSanctionGuard } from '#/core/access/sanctionSheet'
import { haptic } from '#/core/device/haptics'
import { useNum, usePercent, useT } from '#/core/i18n/hooks'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { useWordsCheck } from '#/core/rules/useWordsCheck'
import { langAndDir } from '#/core/text/langAndDir'
import { serverCityId } from '#/people/citySlug'
import { warmScreening } from '#/safety/screening/screenMedia'
import { useCheckingText } from '#/safety/screening/useCheckingText'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { cn } from '#/ui/kit/cn'
import { BlockedWordsNote } from '#/ui/kit/fields/BlockedWordsNote'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Screen } from '#/ui/kit/screens/Screen'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { useBackClose } from '#/ui/navigation/backStack'
import { useLeaveTo } from '#/ui/navigation/useLeaveTo'
import { POST_FRAME_RATIO } from '../framing'
import { renewPost } from '../loadPost'
import { ClipLength, FrameCount, PendingBadge, TopMarks } from '../PostMarks'
import { PostPicture } from '../PostPicture'
import { DeletePostSheet, usePromotionLeft } from '../page/OwnerMenu'
import type { Post } from '../post'
import { CaptionField } from './CaptionField'
import { dropCaption, saveCaptionDraft, unsavedCaption } from './captionDraft'
import { EditHistorySheet } from './EditHistorySheet'
import { beginEditing, changesOf, type EditFrame, type Editing, MAX_EDIT_FRAMES, newFrames, votesOf } from './editing'
import { type EditOutcome, editPost } from './editPost'
import { FITTING, FrameStrip } from './FrameStrip'
import { type MediaItem, revokeMediaItem } from './mediaItem'
import { PlaceSection } from './PlaceSection'
import { PollSection } from './PollSection'
import { pollError } from './poll'
import { TagPeopleSection } from './TagPeopleSection'
import { useMediaPicks } from './useMediaPicks'
import { useScreening } from './useScreening'

const ERRORS = {
  ...FAILURE_TEXTS,
  poll_answered: 'edit.failed.poll',
  words: 'edit.failed.words',
  last_frame: 'edit.frames.last',
  too_many_frames: 'edit.failed',
  partly: 'edit.partly',
  uncut: 'compose.cantCut',
  refused: 'edit.failed',
  unsure: 'edit.unsure',
} as const

/** Lets the user edit their own post. For other people's posts, it redirects to the post. */
export function PostEditorScreen({ id }: { id: number }) {
  /** As the server has it now, because changes are relative to it. Undefined while it loads. */
  const [post, setPost] = useState<Post>()
  const me = useIsMe()
  const isOwn = post !== undefined && me(post.author.id)
  const leave = useLeaveTo(`/post/${id}`)
  useSanctionGuard('post', leave)
  const giveUp = useEffectEvent(leave)
  useEffect(() => {
    let isCancelled = false
    void renewPost(id)
      .catch(() => null)
      .then((found) => {
        if (isCancelled) return
        if (found) setPost(found)
        // The post's own page explains why it is missing.
        else giveUp()
      })
    return () => {
      isCancelled = true
    }
  }, [id])
  if (isOwn) return <PostEditor post={post} onDone={leave} />
  if (post) return <Navigate replace to={`/post/${id}`} />
  return (
    <Screen onBack={leave}>
      <span className="grid place-items-center py-24">
        <Spinner size={28} />
      </span>
    </Screen>
  )
}

function PostEditor({ post: given, onDone }: { post: Post; onDone: () => void }) {
  const [post, setPost] = useState(given)
  const t = useT()
  const num = useNum()
  const percent = usePercent()
  const [ask, question] = useConfirm()
  const published = beginEditing(post)
  const [form, setForm] = useState<Editing>(() => ({ ...published, caption: unsavedCaption(post.id, published.caption) }))
  /** The user left the editor with this text, perhaps long ago. */
  const [restored] = useState(form.caption === published.caption ? null : form.caption)
  const [history, setHistory] = useState(false)
  /** Upload progress in percent. Undefined: nothing is being saved; null: the server is processing the changes. */
  const [saving, setSaving] = useState<number | null>()
  const [failed, setFailed] = useState<Extract<EditOutcome, { ok: false }>['why'] | null>(null)
  const [deleting, setDeleting] = useState(false)
  const stop = useRef<AbortController>(null)

  const { caption, tags, place, comments, poll, frames } = form
  const changes = changesOf(post, form)
  const changed = Object.keys(changes).length
  const words = useWordsCheck(caption, 'caption')
  const votes = votesOf(post)
  const promotionLeft = usePromotionLeft(post)
  const locked = !post.mediaIds?.length
  const lastGone = !locked && !frames.length
  const tooMany = frames.length > MAX_EDIT_FRAMES
  const busy = saving !== undefined
  const addFrame = (media: MediaItem) => {
    setFailed(null)
    setForm((before) => ({
      ...before,
      frames: [...before.frames, { key: `new:${media.id}`, server: null, cover: media.cover, video: media.url, media }],
    }))
  }
  const { input, ...picks } = useMediaPicks(frames.length, addFrame, MAX_EDIT_FRAMES)
  const updateForm = (changes: Partial<Editing>) => {
    // Errors were about the form as it was before.
    setFailed(null)
    picks.setError(null)
    setForm((before) => ({ ...before, ...changes }))
  }
  const added = frames.flatMap(({ media }) => media ?? [])
  const screening = useScreening(added)
  const checking = useCheckingText('compose.checking')
  const isUnchecked = picks.busy || screening.pending || screening.error !== null
  const isPollUnfinished = (changes.vote !== undefined || changes.voteQuestion !== undefined) && pollError(poll) !== null
  const canSave = changed > 0 && !busy && !words.blocked && !isPollUnfinished && !tooMany && !lastGone && !isUnchecked
  useRevokeOnUnmount(added)

  /** Leaves after the edit was saved or discarded. */
  function closeEditor(): void {
    dropCaption(post.id)
    onDone()
  }

  async function confirmLeave(): Promise<void> {
    if (busy) return stop.current?.abort()
    if (changed) haptic('warning')
    if (!changed || (await ask({ title: t('edit.leave'), text: t('edit.leave.body'), confirm: t('edit.leave.yes'), danger: true })))
      closeEditor()
  }
  // Always, so that it stays below the sheets in which something is changed.
  useBackClose(true, confirmLeave)

  async function saveChanges(): Promise<void> {
    const stopping = new AbortController()
    stop.current = stopping
    const { signal } = stopping
    let percent = added.length ? 0 : null
    const onUpload = (now: number | null) => {
      percent = now
      setSaving(now)
    }
    onUpload(percent)
    setFailed(null)
    const add = await newFrames(form, screening.verdicts).catch(() => null)
    const outcome = add
      ? await editPost(post, { ...changes, ...add }, { onUpload, signal })
      : ({ ok: false, why: 'uncut' } satisfies EditOutcome)
    if (outcome.ok) {
      haptic('success')
      return closeEditor()
    }
    // Voters can't be asked again, so the poll stays as the server has it.
    const now = outcome.why === 'poll_answered' && (await renewPost(post.id).catch(() => null))
    if (now) {
      setPost({ ...post, vote: now.vote })
      updateForm({ poll: { ...beginEditing(now).poll, question: poll.question } })
    }
    setSaving(undefined)
    // Nothing was saved if the user has stopped the upload before its end.
    if (signal.aborted && percent !== null && outcome.why === 'unsure') return
    haptic('error')
    setFailed(outcome.why)
  }

  const error = failed ? t(ERRORS[failed]) : screening.error ? t(screening.error) : picks.error
  const saveLabel = () => {
    if (saving) return `${t('upload.pill.sending')} ${percent(saving)}`
    if (busy) return t('upload.pill.working')
    if (failed) return t('edit.failed.retry')
    return t(changed ? 'edit.save' : 'edit.nothing')
  }

  return (
    <Screen
      title={t('edit.title')}
      onBack={confirmLeave}
      action={
        post.editedAt && (
          <IconButton label={t('edit.history')} onClick={() => setHistory(true)}>
            <Clock size={20} />
          </IconButton>
        )
      }
      footer={
        <>
          {error && (
            <p role="alert" className="small pb-2.5 text-center text-danger">
              {error}
            </p>
          )}
          {screening.pending && !error && <p className="small pb-2 text-center text-ink-muted">{t(checking)}</p>}
          {screening.retry && (
            <Button variant="tonal" size="lg" block className="mb-2" onClick={screening.retry}>
              {t('upload.retry')}
            </Button>
          )}
          {changed > 0 && !busy && !failed && (
            <p className="tiny pb-2 text-center text-ink-muted">{t('edit.changes', { n: num(changed) })}</p>
          )}
          <Button variant="primary" size="lg" block loading={busy} disabled={!canSave} onClick={saveChanges}>
            {saveLabel()}
          </Button>
        </>
      }
    >
      <div inert={busy} className={cn('flex flex-col gap-5 transition-opacity', busy && 'opacity-45')}>
        <figure
          className="relative mx-auto h-[min(300px,42vh)] overflow-hidden rounded-[24px] bg-fill text-white shadow-raised"
          style={{ aspectRatio: POST_FRAME_RATIO }}
        >
          <PostPicture post={{ ...post, ...coverOf(frames[0], post) }} />
          <TopMarks>
            {post.pending && <PendingBadge />}
            {frames.length > 1 && <FrameCount frames={frames.length} />}
            {frames[0]?.video && <ClipLength className="ms-auto" />}
          </TopMarks>
          <figcaption className="absolute inset-x-0 bottom-0 bg-linear-to-b from-transparent via-[48px] via-black/70 to-black/85 px-4 pt-14 pb-3">
            <span className="tiny flex items-center gap-1.5 text-white/90">
              <Eye size={13} />
              {t('edit.preview')}
            </span>
            <span {...langAndDir(caption.trim())} className="line-clamp-3">
              {caption.trim() || t('edit.caption.hint')}
            </span>
          </figcaption>
        </figure>

        <section className="flex flex-col gap-2">
          <h2 className="h3">{t('edit.frames')}</h2>
          {locked ? (
            <p className="small text-ink-muted">{t('edit.frames.locked')}</p>
          ) : (
            <>
              {frames.length > 1 && (
                <p className="small text-ink-muted">{t(frames.length > FITTING ? 'edit.frames.hold' : 'edit.frames.sub')}</p>
              )}
              <FrameStrip
                frames={frames}
                art={post.art}
                refused={screening.blocked ?? screening.damaged}
                onMove={(from, to) => updateForm({ frames: moveFrame(frames, from, to) })}
                onRemove={(index) => {
                  revokeMediaItem(frames[index]?.media)
                  updateForm({ frames: frames.filter((_, k) => k !== index) })
                }}
                onAdd={() => {
                  warmScreening()
                  input.current?.click()
                }}
              />
            </>
          )}
          {lastGone && <p className="small text-danger">{t('edit.frames.last')}</p>}
          {tooMany && <p className="small text-danger">{t('edit.frames.max', { n: num(MAX_EDIT_FRAMES) })}</p>}
          {changes.keep && !lastGone && (
            <p className="small text-warning">
              {t('edit.explore.warn')} {promotionLeft && t('edit.explore.promoted', { n: promotionLeft })}
            </p>
          )}
        </section>

        <CaptionField
          value={caption}
          placeholder={t('edit.caption.hint')}
          onChange={(text) => {
            updateForm({ caption: text })
            saveCaptionDraft(post.id, text, published.caption)
          }}
        />
        {caption === restored && <p className="small px-1 text-ink-muted">{t('edit.caption.restored')}</p>}
        <BlockedWordsNote check={words} />
        <ListGroup>
          <TagPeopleSection tags={tags} onTags={(people) => updateForm({ tags: people })} />
          <PlaceSection
            place={place}
            onCity={(city) => {
              const cityId = city ? serverCityId(city.id) : null
              if (cityId !== undefined) updateForm({ place: city?.name, cityId })
            }}
          />
          <PollSection
            poll={poll}
            onPoll={(next) => updateForm({ poll: next })}
            locked={votes > 0}
            note={votes > 0 ? t('edit.poll.locked', { n: num(votes) }) : undefined}
          />
          <ListRow
            title={t('edit.comments')}
            hint={t('edit.comments.sub')}
            wrap
            checked={comments}
            onChange={(open) => updateForm({ comments: open })}
          />
        </ListGroup>
        <Button
          variant="danger"
          size="lg"
          block
          icon={<Trash2 size={18} />}
          onClick={() => {
            haptic('warning')
            setDeleting(true)
          }}
        >
          {t('post.mine.delete')}
        </Button>
      </div>

      <input
        ref={input}
        type="file"
        accept="image/*,video/*"
        multiple
        hidden
        onChange={({ currentTarget }) => {
          void picks.addFiles([...(currentTarget.files ?? [])])
          currentTarget.value = ''
        }}
      />
      <DeletePostSheet post={deleting ? post : null} onClose={() => setDeleting(false)} onGone={onDone} />
      <EditHistorySheet post={post.id} open={history} onClose={() => setHistory(false)} />
      {question}
    </Screen>
  )
}

const coverOf = (frame: EditFrame | undefined, { src, art }: Post) => ({
  src: frame?.cover ?? src,
  art: frame?.art ?? art,
  srcset: undefined,
  blur: undefined,
})

function moveFrame(frames: readonly EditFrame[], from: number, to: number): EditFrame[] {
  const next = frames.filter((_, k) => k !== from)
  next.splice(to, 0, frames[from]!)
  return next
}

/** Releases the files of the new frames when the user leaves the editor. */
function useRevokeOnUnmount(added: readonly MediaItem[]): void {
  const latest = useRef(added)
  useEffect(() => {
    latest.current = added
  }, [added])
  useEffect(() => () => latest.current.forEach(revokeMediaItem), [])
}
