import { Clock, Eye, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Navigate } from 'react-router'
import { useBackClose } from '#/core/device/backStack'
import { haptic } from '#/core/device/haptics'
import { FAILURE_TEXTS } from '#/core/net/failure'
import { useSanctionGuard } from '#/core/net/sanctionSheet'
import { serverCityId } from '#/people/citySlug'
import { useIsMe } from '#/people/ownIdentity'
import { screenPhoto, screenVideo } from '#/safety/screening/screenMedia'
import { useNum, usePercent, useT } from '#/ui/i18n/hooks'
import { BlockedWordsNote } from '#/ui/kit/BlockedWordsNote'
import { Button } from '#/ui/kit/Button'
import { IconButton } from '#/ui/kit/IconButton'
import { ListGroup } from '#/ui/kit/ListGroup'
import { ListRow } from '#/ui/kit/ListRow'
import { Screen } from '#/ui/kit/Screen'
import { Spinner } from '#/ui/kit/Spinner'
import { useConfirm } from '#/ui/kit/useConfirm'
import { useLeaveTo } from '#/ui/kit/useLeaveTo'
import { useWordsCheck } from '#/ui/rules/useWordsCheck'
import { asWritten } from '#/ui/text/asWritten'
import { POST_FRAME_RATIO } from '../framing'
import { loadPost } from '../loadPost'
import { deletePost } from '../ownPosts'
import { PendingBadge, TopMarks } from '../PostMarks'
import { PostPicture } from '../PostPicture'
import type { Post } from '../post'
import { usePostNow } from '../postRecords'
import { CaptionField } from './CaptionField'
import { dropCaption, keepCaption, unsavedCaption } from './captionDraft'
import type { UploadSteps } from './createPost'
import { EditHistorySheet } from './EditHistorySheet'
import { beginEditing, changesOf, type EditFrame, type Editing, MAX_EDIT_FRAMES, newFrames, votesOf } from './editing'
import { type EditOutcome, editPost, type PostChanges } from './editPost'
import { FrameStrip } from './FrameStrip'
import { fileToMediaItem, type MediaItem, revokeMediaItem } from './mediaItem'
import { PlaceSection } from './PlaceSection'
import { PollSection } from './PollSection'
import { pollTrouble } from './poll'
import { checkOf } from './postInput'
import { TagPeopleSection } from './TagPeopleSection'

/** Checking this much of a new video is enough here. */
const SCREENED_S = 20

const TROUBLES = {
  ...FAILURE_TEXTS,
  poll_answered: 'edit.failed.poll',
  words: 'edit.failed.words',
  last_frame: 'edit.frames.last',
  too_many_frames: 'edit.failed',
  uncut: 'compose.cantCut',
  refused: 'edit.failed',
  unsure: 'edit.unsure',
} as const

/** Lets the user edit their own post. For other people's posts, it redirects to the post. */
export function PostEditorScreen({ id }: { id: number }) {
  const now = usePostNow(id)
  // Changes are relative to the post with which the form started, even if its upload ends meanwhile.
  const [post, setPost] = useState(now)
  if (!post && now) setPost(now)
  const me = useIsMe()
  const isOwn = post !== undefined && me(post.author.id)
  const leave = useLeaveTo(`/post/${id}`)
  useSanctionGuard('post', leave)
  const giveUp = useEffectEvent(leave)
  useEffect(() => {
    let left = false
    void loadPost(id).then((found) => {
      // The post's own page explains why it is missing.
      if (!found && !left) giveUp()
    })
    return () => {
      left = true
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

function PostEditor({ post, onDone }: { post: Post; onDone: () => void }) {
  const t = useT()
  const num = useNum()
  const percent = usePercent()
  const [ask, question] = useConfirm()
  const published = beginEditing(post)
  const [form, setForm] = useState<Editing>(() => ({ ...published, caption: unsavedCaption(post.id, published.caption) }))
  const change = (changes: Partial<Editing>) => setForm((before) => ({ ...before, ...changes }))
  const [history, setHistory] = useState(false)
  /** Upload progress in percent. Undefined: nothing is being saved; null: the server is processing the changes. */
  const [saving, setSaving] = useState<number | null>()
  const [failed, setFailed] = useState<Extract<EditOutcome, { ok: false }>['why'] | null>(null)
  const input = useRef<HTMLInputElement>(null)

  const { caption, tags, place, comments, poll, frames } = form
  const changes = changesOf(post, form)
  const changed = Object.keys(changes).length
  const words = useWordsCheck(caption, 'caption')
  const votes = votesOf(post)
  const locked = !post.mediaIds?.length
  const lastGone = !locked && !frames.length
  const tooMany = frames.length > MAX_EDIT_FRAMES
  const busy = saving !== undefined
  const canSave = changed > 0 && !busy && !words.blocked && pollTrouble(poll) !== 'blocked' && !tooMany && !lastGone

  const addFiles = useNewFrames(form.frames, (update) => setForm((before) => ({ ...before, frames: update(before.frames) })))

  /** Leaves after the edit was saved or discarded. */
  function finish(): void {
    dropCaption(post.id)
    onDone()
  }

  async function leave(): Promise<void> {
    if (busy) return
    if (changed) haptic('warning')
    if (!changed || (await ask({ title: t('edit.leave'), text: t('edit.leave.body'), confirm: t('edit.leave.yes'), danger: true })))
      finish()
  }
  useBackClose(changed > 0 || busy, leave)

  async function save(): Promise<void> {
    setSaving(0)
    setFailed(null)
    const outcome = await saveEdits(post, form, changes, setSaving)
    haptic(outcome.ok ? 'success' : 'error')
    if (outcome.ok) return finish()
    setSaving(undefined)
    setFailed(outcome.why)
  }

  async function remove(): Promise<void> {
    haptic('warning')
    let gone = false
    const run = async () => {
      gone = await deletePost(post)
      haptic(gone ? 'success' : 'error')
      return gone
    }
    await ask({ title: t('post.mine.delete'), text: t('post.mine.delete.body'), confirm: t('post.mine.delete.yes'), danger: true, run })
    if (gone) onDone()
  }

  const label = () => {
    if (saving) return `${t('upload.pill.sending')} ${percent(saving)}`
    if (busy) return t('upload.pill.working')
    if (failed) return t('edit.failed.retry')
    return t(changed ? 'edit.save' : 'edit.nothing')
  }

  return (
    <Screen
      title={t('edit.title')}
      onBack={leave}
      action={
        post.editedAt && (
          <IconButton label={t('edit.history')} onClick={() => setHistory(true)}>
            <Clock size={20} />
          </IconButton>
        )
      }
      footer={
        <>
          {failed && (
            <p role="alert" className="small pb-2.5 text-center text-danger">
              {t(TROUBLES[failed])}
            </p>
          )}
          {changed > 0 && !busy && !failed && (
            <p className="tiny pb-2 text-center text-ink-muted">{t('edit.changes', { n: num(changed) })}</p>
          )}
          <Button variant="primary" size="lg" block loading={busy} disabled={!canSave} onClick={save}>
            {label()}
          </Button>
        </>
      }
    >
      <figure
        className="relative mx-auto h-[min(300px,42vh)] overflow-hidden rounded-[24px] bg-fill text-white shadow-raised"
        style={{ aspectRatio: POST_FRAME_RATIO }}
      >
        <PostPicture post={{ ...post, ...coverOf(frames[0], post) }} marks="clip" />
        {post.pending && (
          <TopMarks>
            <PendingBadge />
          </TopMarks>
        )}
        <figcaption className="absolute inset-x-0 bottom-0 bg-linear-to-b from-transparent via-[48px] via-black/70 to-black/85 px-4 pt-14 pb-3">
          <span className="tiny flex items-center gap-1.5 text-white/90">
            <Eye size={13} />
            {t('edit.preview')}
          </span>
          <span {...asWritten(caption.trim())} className="line-clamp-3">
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
            {frames.length > 1 && <p className="small text-ink-muted">{t('edit.frames.sub')}</p>}
            <FrameStrip
              frames={frames}
              art={post.art}
              onMove={(from, to) => change({ frames: moved(frames, from, to) })}
              onRemove={(index) => {
                revokeMediaItem(frames[index]?.media)
                change({ frames: frames.filter((_, k) => k !== index) })
              }}
              onAdd={() => input.current?.click()}
            />
          </>
        )}
        {lastGone && <p className="small text-danger">{t('edit.frames.last')}</p>}
        {tooMany && <p className="small text-danger">{t('edit.frames.max', { n: num(MAX_EDIT_FRAMES) })}</p>}
        {changes.keep && !lastGone && <p className="small text-warning">{t('edit.explore.warn')}</p>}
      </section>

      <CaptionField
        value={caption}
        placeholder={t('edit.caption.hint')}
        onChange={(text) => {
          change({ caption: text })
          keepCaption(post.id, text, published.caption)
        }}
      />
      <BlockedWordsNote check={words} />
      <ListGroup>
        <TagPeopleSection tags={tags} onTags={(people) => change({ tags: people })} />
        <PlaceSection place={place} onCity={(city) => change({ place: city?.name, cityId: serverCityId(city?.id) ?? null })} />
        <PollSection
          poll={poll}
          onPoll={(next) => change({ poll: next })}
          locked={votes > 0}
          note={votes > 0 ? t('edit.poll.locked', { n: num(votes) }) : undefined}
        />
        <ListRow
          title={t('edit.comments')}
          hint={t('edit.comments.sub')}
          wrap
          checked={comments}
          onChange={(open) => change({ comments: open })}
        />
      </ListGroup>
      <Button variant="danger" size="lg" block icon={<Trash2 size={18} />} disabled={busy} onClick={remove}>
        {t('post.mine.delete')}
      </Button>

      <input
        ref={input}
        type="file"
        accept="image/*,video/*"
        multiple
        hidden
        onChange={({ currentTarget }) => {
          void addFiles([...(currentTarget.files ?? [])])
          currentTarget.value = ''
        }}
      />
      <EditHistorySheet post={post.id} open={history} onClose={() => setHistory(false)} />
      {question}
    </Screen>
  )
}

const coverOf = (frame: EditFrame | undefined, { src }: Post) => ({
  src: frame?.cover ?? src,
  srcset: undefined,
  blur: undefined,
  duration: undefined,
  kind: frame?.video ? ('video' as const) : ('photo' as const),
})

async function saveEdits(post: Post, form: Editing, changes: PostChanges, onUpload: UploadSteps['onUpload']): Promise<EditOutcome> {
  const add = await newFrames(form).catch(() => null)
  return add ? editPost(post, { ...changes, add }, { onUpload }) : { ok: false, why: 'uncut' }
}

function moved(frames: readonly EditFrame[], from: number, to: number): EditFrame[] {
  const next = frames.filter((_, k) => k !== from)
  next.splice(to, 0, frames[from]!)
  return next
}

/** Adds the chosen files as new frames, and checks each of them. */
function useNewFrames(frames: readonly EditFrame[], update: (change: (frames: EditFrame[]) => EditFrame[]) => void) {
  const latest = useRef(frames)
  useEffect(() => {
    latest.current = frames
  }, [frames])
  useEffect(
    () => () => {
      for (const { media } of latest.current) revokeMediaItem(media)
    },
    [],
  )

  async function screen(key: string, { kind, url = '', duration = 0, cover }: MediaItem): Promise<void> {
    const verdict = await (kind === 'video' ? screenVideo(url, 0, Math.min(duration, SCREENED_S)) : screenPhoto(cover))
    update((all) => all.map((frame) => (frame.key === key ? { ...frame, check: checkOf(verdict) } : frame)))
  }

  return async (files: readonly File[]): Promise<void> => {
    for (const file of files.slice(0, Math.max(0, MAX_EDIT_FRAMES - frames.length))) {
      const media = await fileToMediaItem(file).catch(() => null)
      if (!media) {
        haptic('error')
        continue
      }
      const key = `new:${media.id}`
      update((all) => [...all, { key, server: null, cover: media.cover, video: media.url, media }])
      void screen(key, media)
    }
  }
}
