import { Check, Clock, Megaphone, RotateCw, X } from 'lucide-react'
import { AnimatePresence, motion } from 'motion/react'
import { type ReactNode, useEffect } from 'react'
import { useNavigate } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { PercentRing } from '#/core/updates/PercentRing'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useNum, usePercent, useT } from '#/ui/i18n/hooks'
import type { TextKey } from '#/ui/i18n/translate'
import { cn } from '#/ui/kit/cn'
import { IconButton } from '#/ui/kit/IconButton'
import { EASE_KV } from '#/ui/kit/motion'
import { isAtPath } from '#/ui/kit/navigation'
import { openPost } from '../feed/openPost'
import { type UploadJob, useUploadJobsStore } from './uploadJobsStore'
import { forgetUpload, giveUpUpload, retryUpload } from './uploadQueue'

const DONE_HIDE_MS = 4200
const AWAY = { opacity: 0, y: 10, scale: 0.92 }

/** `duplicate`: there already. `held`: over the day's limit, which gold lifts. */
type State = Exclude<UploadJob['phase'], 'failed'> | 'failed' | 'duplicate' | 'held' | 'uncut'

const TEXTS: Record<State, { title: TextKey; line?: TextKey }> = {
  sending: { title: 'upload.pill.sending' },
  squeezing: { title: 'upload.pill.squeezing' },
  working: { title: 'upload.pill.working', line: 'upload.pill.moment' },
  review: { title: 'upload.pill.review', line: 'upload.pill.openMe' },
  done: { title: 'upload.pill.done', line: 'upload.pill.open' },
  failed: { title: 'upload.pill.failed', line: 'upload.pill.retry' },
  uncut: { title: 'upload.pill.failed', line: 'upload.pill.uncut' },
  duplicate: { title: 'upload.pill.duplicate', line: 'upload.pill.duplicateWhat' },
  held: { title: 'upload.pill.held', line: 'upload.pill.heldWhat' },
}

const MARKS: Partial<Record<State, { look: string; sign: ReactNode }>> = {
  review: { look: 'bg-surface-3 text-ink', sign: <Clock size={10} /> },
  held: { look: 'bg-surface-3 text-ink', sign: <Clock size={10} /> },
  done: { look: 'bg-success text-surface', sign: <Check size={10} strokeWidth={3} /> },
  failed: { look: 'bg-danger text-surface', sign: <X size={10} strokeWidth={3} /> },
  uncut: { look: 'bg-danger text-surface', sign: <X size={10} strokeWidth={3} /> },
  duplicate: { look: 'bg-danger text-surface', sign: <X size={10} strokeWidth={3} /> },
}

function stateOf({ phase, fail }: UploadJob): State {
  if (phase !== 'failed') return phase
  if (fail?.why === 'media_cap') return 'held'
  return fail?.why === 'duplicate' || fail?.why === 'uncut' ? fail.why : 'failed'
}

/** How a published post gets to the server, over whatever screen the person has gone on to. What failed comes first. */
export function UploadPill() {
  const jobs = useUploadJobsStore((uploads) => uploads.jobs)
  const shown = jobs.find(({ phase }) => phase === 'failed') ?? jobs[0]
  return (
    <div className="pointer-events-none fixed inset-x-4 bottom-[calc(var(--kv-safe-bottom)+90px)] z-40 grid justify-items-center">
      <AnimatePresence mode="popLayout">{shown && <Pill key={shown.id} job={shown} others={jobs.length - 1} />}</AnimatePresence>
    </div>
  )
}

function Pill({ job, others }: { job: UploadJob; others: number }) {
  const t = useT()
  const num = useNum()
  const percent = usePercent()
  const navigate = useNavigate()
  const perf = usePerfMode()
  const { id, localId, cover, phase, pct, fail } = job
  const state = stateOf(job)
  const moving = phase === 'sending' || phase === 'squeezing'
  const over = phase === 'done' || phase === 'review'
  const failed = phase === 'failed'
  const { title, line } = TEXTS[state]
  const mark = MARKS[state]

  useEffect(() => {
    if (!over) return
    const timer = setTimeout(() => forgetUpload(id), DONE_HIDE_MS)
    return () => clearTimeout(timer)
  }, [over, id])

  function tap(): void {
    haptic('select')
    if (state === 'held' && (fail?.resetsAt ?? 0) > Date.now()) showGoldLimit('media')
    else if (failed) retryUpload(id)
    else if (phase === 'done') openPost(navigate, localId)
    else if (!isAtPath('/me')) navigate('/me')
  }

  return (
    <motion.div
      initial={AWAY}
      animate={{ opacity: 1, y: 0, scale: 1 }}
      exit={AWAY}
      transition={{ duration: 0.22, ease: EASE_KV }}
      className="glass pointer-events-auto relative flex max-w-full items-center gap-1 overflow-hidden rounded-full pe-2"
    >
      {perf !== 'lite' && !failed && (
        <span
          aria-hidden="true"
          className="absolute inset-0 origin-left bg-brand-soft transition-transform duration-420 ease-kv in-[[dir=rtl]]:origin-right"
          style={{ transform: `scaleX(${moving ? Math.max(0.04, (pct ?? 0) / 100) : 1})` }}
        />
      )}
      <button
        type="button"
        disabled={moving || phase === 'working' || state === 'duplicate'}
        className="relative flex min-w-0 items-center gap-2.5 py-1.5 ps-1.5 pe-2 text-start"
        onClick={tap}
      >
        <span className="relative">
          <PercentRing size={44} pct={failed ? 0 : phase === 'working' ? -1 : (pct ?? 0)}>
            <img src={cover} alt="" className="size-8.5 rounded-full object-cover" />
          </PercentRing>
          {mark && (
            <span className={cn('absolute end-0 bottom-0 grid size-4.5 place-items-center rounded-full', mark.look)}>{mark.sign}</span>
          )}
        </span>
        <span className="min-w-0" role="status">
          <span className="small block truncate font-bold">{t(title)}</span>
          <span className="tiny block truncate text-ink-muted">{line ? t(line) : percent(pct ?? 0)}</span>
        </span>
        {(state === 'failed' || state === 'uncut') && <RotateCw aria-hidden="true" size={16} className="shrink-0 text-brand" />}
        {others > 0 && (
          <bdi dir="ltr" className="tiny shrink-0 rounded-full bg-fill px-1.5 font-bold text-ink-muted">
            +{num(others)}
          </bdi>
        )}
      </button>
      {phase === 'done' && (
        <IconButton label={t('promote.title')} tone="brand" onClick={() => navigate(`/explore?promote=${localId}`)}>
          <Megaphone size={18} />
        </IconButton>
      )}
      {failed && (
        <IconButton label={t('upload.pill.drop')} onClick={() => giveUpUpload(job)}>
          <X size={18} />
        </IconButton>
      )}
    </motion.div>
  )
}
