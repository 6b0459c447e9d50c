import { Check, Clock, FilePen, Megaphone, RotateCw, Trash2, X } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { useLocale, useNum, usePercent, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { useReachability } from '#/core/net/connection/reachability'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { formatHourMinute } from '#/core/text/dates'
import { foregroundTimeout } from '#/lib/whileForeground'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { AnimatePresence } from '#/ui/kit/animation/AnimatePresence'
import { motion } from '#/ui/kit/animation/motion'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { PercentRing } from '#/ui/kit/screens/PercentRing'
import { ActionSheet } from '#/ui/kit/sheets/ActionSheet'
import { isAtPath } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { openPost } from '../feed/openPost'
import { isUploading } from '../ownPosts'
import { currentPostId } from '../postRecords'
import type { CreatePostFailure } from './createPost'
import { MAX_DRAFTS, useIsDraftsFull } from './draftsStore'
import { keepAsDraft } from './keepAsDraft'
import { MAX_VIDEO_SECONDS } from './mediaItem'
import { hasFailed, isUnsent, type UploadJob, useUploadJobsStore } from './uploadJobsStore'
import { deletePost, dismissUpload, retryUpload } from './uploadQueue'

const DONE_HIDE_MS = 4200
const AWAY = { opacity: 0, y: 10, scale: 0.92 }

/**
 * `duplicate`: the server already has it. `held`: over the daily limit, which gold lifts. `uncut`: this phone couldn't remove the hidden
 * parts of the video. `too_large`: it may be accepted with fewer pictures, so the user can keep it as a draft.
 * `again`: it is sent once more, because only then does the server say what has to be deleted. `final`: the server will never accept it.
 */
type State = UploadJob['phase'] | 'duplicate' | 'held' | 'uncut' | 'too_large' | 'again' | 'final'

/** Without `line`, the percentage is shown. `{n}` in a line stands for it. */
const TEXTS: Record<State, { title: TextKey; line?: TextKey }> = {
  sending: { title: 'upload.pill.sending' },
  squeezing: { title: 'upload.pill.squeezing' },
  working: { title: 'upload.pill.working', line: 'upload.pill.moment' },
  review: { title: 'upload.pill.review', line: 'upload.pill.openMe' },
  done: { title: 'upload.pill.done', line: 'upload.pill.open' },
  failed: { title: 'upload.pill.failed', line: 'upload.pill.retry' },
  waiting: { title: 'upload.pill.failed', line: 'upload.pill.offline' },
  uncut: { title: 'upload.pill.failed', line: 'upload.pill.uncut' },
  too_large: { title: 'upload.pill.failed', line: 'compose.draft.keep' },
  final: { title: 'upload.pill.failed' },
  duplicate: { title: 'upload.pill.duplicate', line: 'upload.pill.duplicateWhat' },
  held: { title: 'upload.pill.held', line: 'upload.pill.heldWhat' },
  leaving: { title: 'upload.pill.leaving', line: 'upload.pill.moment' },
  again: { title: 'upload.pill.leaving', line: 'upload.pill.again' },
  stuck: { title: 'upload.pill.stuck', line: 'upload.pill.retry' },
}

/** Why the server will never accept a post, with the number `max`. */
const FINAL: Partial<Record<CreatePostFailure['why'], TextKey>> = {
  video_too_long: 'upload.pill.tooLong',
  video_too_large: 'upload.pill.tooLarge',
  video_codec: 'upload.pill.format',
  not_a_video: 'upload.pill.format',
  video_cover: 'upload.pill.format',
}
/** Why it doesn't accept a post now. */
const FOR_NOW: Partial<Record<CreatePostFailure['why'], TextKey>> = {
  video_unavailable: 'upload.pill.noVideos',
  restricted: FAILURE_TEXTS.restricted,
  refused: 'upload.pill.refused',
}

const WAITS = { look: 'bg-surface-3 text-ink', sign: <Clock size={10} /> }
const WRONG = { look: 'bg-danger text-surface', sign: <X size={10} strokeWidth={3} /> }
const MARKS: Partial<Record<State, { look: string; sign: ReactNode }>> = {
  review: WAITS,
  held: WAITS,
  waiting: WAITS,
  done: { look: 'bg-success text-surface', sign: <Check size={10} strokeWidth={3} /> },
  failed: WRONG,
  uncut: WRONG,
  too_large: WRONG,
  final: WRONG,
  duplicate: WRONG,
  stuck: WRONG,
}

function stateOf({ phase, fail, pct }: UploadJob): State {
  if (phase === 'leaving' && pct !== null) return 'again'
  if (phase !== 'failed') return phase
  if (fail?.why === 'media_cap') return 'held'
  if (fail?.why === 'duplicate' || fail?.why === 'uncut' || fail?.why === 'too_large') return fail.why
  return fail && fail.why in FINAL ? 'final' : 'failed'
}

const isUploaded = ({ phase }: UploadJob) => phase === 'done' || phase === 'review'

/** Removes a published post from the list after some seconds. */
function Ending({ id }: { id: string }): null {
  useEffect(() => foregroundTimeout(() => dismissUpload(id), DONE_HIDE_MS), [id])
  return null
}

/** Shows the progress of published posts, on whatever screen the user is by now. Failed ones come first. */
export function UploadPill() {
  const t = useT()
  const jobs = useUploadJobsStore((uploads) => uploads.jobs)
  const shown = jobs.find(hasFailed) ?? jobs[0]
  const num = useNum()
  const isDraftsFull = useIsDraftsFull()
  const navigate = useNavigate()
  /** The post that the user is asked about. */
  const [asked, setAsked] = useState<UploadJob | null>(null)
  // Each published post is shown for some time, unless a failed one covers them all.
  const ending = (shown && hasFailed(shown) ? jobs : jobs.slice(0, 1)).filter(isUploaded)

  async function giveUp({ localId }: UploadJob): Promise<void> {
    if (await deletePost(localId)) return
    haptic('error')
    // It was published meanwhile, and the pill may have gone.
    if (!isUploading(localId)) pushAlert({ id: 'post.delete', tone: 'danger', title: t('post.mine.delete.failed') })
  }
  async function turnIntoDraft(job: UploadJob): Promise<void> {
    if (await keepAsDraft(job.input, job.id)) return giveUp(job)
    pushAlert({ id: 'post.draft', tone: 'danger', title: t('compose.draft.full') })
  }
  function handleKeep(job: UploadJob): void {
    if (isUploading(job.localId)) void turnIntoDraft(job)
    // It was published meanwhile, so it can be changed where it is.
    else navigate(`/post/${currentPostId(job.localId)}/edit`)
  }
  return (
    <>
      {ending.map(({ id }) => (
        <Ending key={id} id={id} />
      ))}
      <AnimatePresence mode="popLayout">
        {shown && <Pill key={shown.id} job={shown} more={jobs.length - 1} onDrop={() => setAsked(shown)} />}
      </AnimatePresence>
      <ActionSheet
        open={asked !== null}
        onClose={() => setAsked(null)}
        title={t('upload.pill.drop')}
        actions={[
          {
            label: t('compose.draft.keep'),
            hint: t(isDraftsFull ? 'compose.draft.most' : 'upload.pill.draftWhat', { n: num(MAX_DRAFTS) }),
            icon: <FilePen size={19} />,
            onPress: () => handleKeep(asked!),
          },
          { label: t('post.mine.delete'), icon: <Trash2 size={19} />, danger: true, onPress: () => giveUp(asked!) },
        ]}
      />
    </>
  )
}

function Pill({ job, more, onDrop }: { job: UploadJob; more: number; onDrop: () => unknown }) {
  const t = useT()
  const num = useNum()
  const percent = usePercent()
  const locale = useLocale()
  const navigate = useNavigate()
  const perf = usePerfMode()
  const { id, localId, cover, phase, pct, fail } = job
  const state = stateOf(job)
  const moving = phase === 'sending' || phase === 'squeezing'
  const busy = moving || phase === 'working' || phase === 'leaving'
  const isCut = useReachability((line) => line.isUnreachable)
  const text = TEXTS[state]
  const title = (phase === 'waiting' || phase === 'failed') && job.isUnsure ? 'upload.unsure' : text.title
  const reason = fail && (FINAL[fail.why] ?? FOR_NOW[fail.why])
  const waiting = job.isResting ? 'upload.pill.retry' : 'upload.pill.soon'
  const ofItself = state === 'waiting' && !isCut ? waiting : (reason ?? text.line)
  const isAtRisk = job.unstored && isUnsent(job)
  const line = isAtRisk ? 'upload.pill.unstored' : (ofItself ?? (phase === 'sending' && isCut ? 'offline.waiting' : undefined))
  const values = {
    n: percent(pct ?? 0),
    max: num(fail?.maxSeconds ?? MAX_VIDEO_SECONDS),
    time: formatHourMinute(fail?.resetsAt ?? 0, locale),
  }
  const detail = line ? t(line, values) : values.n
  const mark = MARKS[state]

  function handleTap(): void {
    if (state === 'held' && (fail?.resetsAt ?? 0) > serverNow()) showGoldLimit('media')
    else if (state === 'too_large') onDrop()
    else if (phase === 'failed' || phase === 'waiting') retryUpload(id)
    else if (phase === 'stuck') void deletePost(localId).then((isGone) => isGone || haptic('error'))
    else if (phase === 'done') openPost(navigate, localId)
    else if (!isAtPath('/me')) navigate('/me')
  }

  return (
    <motion.section
      aria-label={t('upload.pill.name')}
      initial={AWAY}
      animate={{ opacity: 1, y: 0, scale: 1 }}
      exit={AWAY}
      transition={{ duration: 0.22, ease: EASE_KV }}
      className="glass pointer-events-auto relative mx-auto flex w-fit max-w-full items-center gap-1 overflow-hidden rounded-[28px] pe-2"
    >
      {perf !== 'lite' && !hasFailed(job) && (
        <span
          aria-hidden="true"
          className="absolute inset-0 origin-left bg-brand-soft transition-transform duration-420 ease-kv in-[[dir=rtl]]:origin-right"
          style={{ transform: `scaleX(${moving ? Math.max(0.04, (pct ?? 0) / 100) : 1})` }}
        />
      )}
      {/* Screen readers announce each step, but not every percent. */}
      <span role="status" className="sr-only">
        {t(title)}
      </span>
      <PlainButton
        aria-label={`${t(title)}: ${detail}`}
        disabled={busy || state === 'duplicate' || state === 'final'}
        className="relative flex min-w-0 items-center gap-2.5 py-1.5 ps-1.5 pe-2 text-start"
        feel="select"
        onClick={handleTap}
      >
        <span className="relative">
          <PercentRing size={44} pct={hasFailed(job) ? 0 : busy && !moving ? -1 : (pct ?? 0)}>
            <img src={cover} alt="" className="size-8.5 rounded-full object-cover" />
          </PercentRing>
          {mark && (
            <span className={cn('absolute end-0 bottom-0 grid size-4.5 place-items-center rounded-full', mark.look)}>{mark.sign}</span>
          )}
        </span>
        <span className="min-w-0">
          <span className="small block truncate font-bold">{t(title)}</span>
          <span className="tiny block text-balance text-ink-muted">{detail}</span>
        </span>
        {(state === 'failed' || state === 'uncut' || state === 'stuck') && (
          <RotateCw aria-hidden="true" size={16} className="shrink-0 text-brand" />
        )}
        {more > 0 && (
          <bdi dir="ltr" className="tiny shrink-0 rounded-full bg-fill px-1.5 font-bold text-ink-muted">
            +{num(more)}
          </bdi>
        )}
      </PlainButton>
      {phase === 'done' && (
        <IconButton label={t('promote.title')} tone="brand" onClick={() => navigate(`/explore?promote=${localId}`)}>
          <Megaphone size={18} />
        </IconButton>
      )}
      {(isUnsent(job) || phase === 'failed') && (
        <IconButton label={t('upload.pill.drop')} onClick={onDrop}>
          <X size={18} />
        </IconButton>
      )}
    </motion.section>
  )
}
