import { ChartNoAxesColumn, Check, X } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useTickUntil } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useCount, usePercent, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import type { PostVote } from '../post'
import { usePostActions } from '../postActions'
import { pollResult } from './pollResult'

interface PollOverlayProps {
  id: number
  vote: PostVote
  /** The post is the user's own. They see the result without a vote of their own. */
  isOwn: boolean
  open: boolean
  disabled: boolean
  onOpen: (open: boolean) => void
}

/** A poll on top of its post: a question that opens to show its answers. */
export function PollOverlay({ id, vote, isOwn, open, disabled, onOpen }: PollOverlayProps) {
  const t = useT()
  const count = useCount()
  const percent = usePercent()
  const voted = usePostActions((actions) => actions.voted[id])
  const tally = usePostActions((actions) => actions.tally[id])
  const now = useTickUntil(vote.closesAt ?? null, true)
  const { choice, counts, total, closed } = pollResult(vote, voted, tally, now)
  const hasVoted = choice !== null
  const isOver = hasVoted || closed
  const hasResult = isOver || isOwn
  const ask = vote.ask

  const handleToggle = (next: boolean) => () => {
    haptic('light')
    onOpen(next)
  }
  const sign = (
    <span className="grid size-8 shrink-0 place-items-center rounded-full bg-cosmic text-white">
      <ChartNoAxesColumn aria-hidden="true" size={17} />
    </span>
  )
  if (!open)
    return (
      <PlainButton
        aria-expanded={false}
        disabled={disabled}
        className="small reel-glass flex min-h-11 w-fit max-w-full items-center gap-2 rounded-full ps-1.5 pe-3.5 font-medium transition active:scale-97 disabled:opacity-45"
        onClick={handleToggle(true)}
      >
        {sign}
        <bdi {...langAndDir(ask)} className="min-w-0 truncate">
          {ask}
        </bdi>
        <b className="reel-link shrink-0">{t(hasResult ? 'explore.vote.results' : 'explore.vote.open')}</b>
      </PlainButton>
    )

  const status =
    closed && !hasVoted ? t('explore.vote.closed') : t(hasVoted ? 'explore.vote.total' : 'explore.vote.ask', { n: count(total) })
  return (
    <section className="reel-poll reel-glass reel-pop scrollbar-none mx-auto flex w-full max-w-88 flex-col gap-2 overflow-y-auto rounded-card p-3">
      <div className="flex items-start gap-2">
        {sign}
        <h2 className="h3 min-w-0 flex-1 pt-1">
          <bdi {...langAndDir(ask)}>{ask}</bdi>
        </h2>
        <PlainButton
          aria-label={t('common.close')}
          aria-expanded
          className="hit grid size-8 place-items-center"
          onClick={handleToggle(false)}
        >
          <X size={18} />
        </PlainButton>
      </div>
      <p className="tiny text-white/75">{status}</p>
      {vote.options.map(({ label }, k) => {
        const share = total ? (counts[k] ?? 0) / total : 0
        return (
          <PlainButton
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the option
            key={k}
            disabled={isOver}
            aria-pressed={k === choice}
            className="small relative flex min-h-11 shrink-0 items-center gap-2 overflow-hidden rounded-field bg-white/12 px-3.5 py-2 text-start font-bold transition not-disabled:active:scale-98"
            feel="medium"
            onClick={() => usePostActions.getState().vote(id, k)}
          >
            <span
              aria-hidden="true"
              className={cn('reel-share', k === choice && 'is-mine')}
              style={{ '--share': hasResult ? share : 0, transitionDelay: `${k * 60}ms` } as CSSProperties}
            />
            <bdi {...langAndDir(label)} className="relative min-w-0 truncate">
              {label}
            </bdi>
            {k === choice && <Check aria-hidden="true" size={16} strokeWidth={3} className="relative shrink-0" />}
            {hasResult && <span className="relative ms-auto tabular-nums">{percent(Math.round(share * 100))}</span>}
          </PlainButton>
        )
      })}
    </section>
  )
}
