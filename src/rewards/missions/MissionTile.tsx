import { Check, Lock } from 'lucide-react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { RewardChips } from '../RewardChips'
import { MissionArt } from './MissionArt'
import { isInReview, isTaken, type MissionCard } from './missionCards'
import { isLinkedMission, pendingText } from './missionLinks'
import type { Mission } from './missions'
import { Segments } from './Segments'

const MAX_STEPS = 5

export interface MissionActions {
  /** Opens the sheet or plays the video. */
  onAct: (mission: Mission) => void
  /** Claims the reward, which flies from the element. */
  onClaim: (mission: Mission, from: Element) => void
  /** Opens the screen where the mission is done. */
  onStart: (mission: Mission) => void
}

interface MissionTileProps extends MissionActions {
  card: MissionCard
  /** Highlights the mission to do next. */
  next?: boolean
  /** How many rewards show. For the others there is only a number. */
  rewards?: number
}

/** A mission in a grid. The whole tile is one button. */
export function MissionTile({ card, next = false, rewards = 1, onAct, onClaim, onStart }: MissionTileProps) {
  const pick = usePick()
  const { mission, claim, lockedLevel } = card
  const taken = isTaken(card)
  const locked = lockedLevel !== null
  const rests = taken || isInReview(card) || claim === 'offline' || claim === 'sending'
  return (
    <PlainButton
      data-kv-row={mission.id}
      disabled={locked || rests}
      className={cn('mission-tile', claim ? 'is-claimable' : taken ? 'is-done' : next && 'is-next')}
      feel="select"
      onClick={({ currentTarget }) => {
        if (claim) onClaim(mission, currentTarget)
        else if (mission.id === 'ad.watch' || mission.verification !== 'auto') onAct(mission)
        else onStart(mission)
      }}
    >
      <span className="flex min-h-14 w-full flex-wrap items-start justify-between gap-1">
        {locked ? (
          <span className="grid size-14 place-items-center rounded-2xl bg-surface-2 text-ink-faint">
            <Lock size={24} aria-hidden="true" />
          </span>
        ) : (
          <span className="-mt-3.5 relative">
            <MissionArt id={mission.id} icon={mission.icon} iconSize={34} size={72} className={taken ? 'opacity-55' : undefined} />
            {taken && (
              <span className="absolute end-0 bottom-0 grid size-5 place-items-center rounded-full bg-success text-surface">
                <Check size={13} strokeWidth={3.2} aria-hidden="true" />
              </span>
            )}
          </span>
        )}
        <span className={cn('mission-pays', taken && 'opacity-55')}>
          <RewardChips rewards={mission.reward} max={rewards} size={16} strong />
        </span>
      </span>
      <span className="small mt-2 line-clamp-4 min-h-10 w-full grow font-bold">{pick(mission.title)}</span>
      <BottomLine card={card} />
      <Strip card={card} next={next} />
    </PlainButton>
  )
}

function BottomLine({ card }: { card: MissionCard }) {
  const t = useT()
  const num = useNum()
  const state = useStateText(card)
  const { mission, progress, claim, status } = card
  const { target } = mission
  if (target === 1) return <span className="tiny mt-1.5 line-clamp-2 min-h-5 w-full shrink-0 text-ink-muted">{state}</span>
  const reached = Math.min(progress, target)
  const steps = Math.min(target, MAX_STEPS)
  const isFull = claim || status === 'done'
  return (
    <span className="tiny mt-1.5 flex min-h-5 w-full items-center gap-2 font-bold text-ink-muted">
      <Segments count={steps} filled={isFull ? steps : Math.floor((progress / target) * steps)} className="flex-1" />
      {t('missions.count', { done: num(reached), total: num(target) })}
    </span>
  )
}

function useStateText(card: MissionCard): string | null {
  const t = useT()
  const pick = usePick()
  const { mission, status, reason, fresh, lockedLevel } = card
  if (status === 'done') return t('missions.done')
  if (lockedLevel !== null) return null
  if (status === 'rejected') return reason ? pick(reason) : t('missions.rejected')
  // For the other missions, the strip shows this text.
  if (status === 'pending') return mission.verification === 'issued' ? t(pendingText(mission)) : null
  return t(fresh ? 'missions.fresh' : 'missions.start.ready')
}

/** The label at the bottom: the action of a tap, or why there is none. */
function Strip({ card, next }: { card: MissionCard; next: boolean }) {
  const t = useT()
  const pick = usePick()
  const num = useNum()
  const { mission, status, claim, lockedLevel, mailed } = card
  if (claim)
    return (
      <span className={cn('mission-strip', claim === 'offline' ? 'is-quiet' : 'is-loud')}>
        {claim === 'sending' ? <Spinner size={18} /> : t('missions.claim')}
      </span>
    )
  if (isTaken(card))
    return (
      <span className="mission-strip is-done">
        <Check size={16} strokeWidth={2.6} aria-hidden="true" />
        {t('missions.taken.full')}
      </span>
    )
  if (lockedLevel !== null) return <span className="mission-strip is-quiet">{t('missions.locked.level', { n: num(lockedLevel) })}</span>
  const { cta, action, verification } = mission
  if (status === 'pending' && verification !== 'issued') return <span className="mission-strip is-quiet">{t(pendingText(mission))}</span>
  const start = cta ?? action?.short ?? action?.label
  const label =
    status === 'rejected'
      ? t('missions.resend')
      : status === 'pending' && !isLinkedMission(mission)
        ? t('missions.issued.again')
        : verification === 'inbox' && mailed
          ? t('missions.inbox.enter')
          : start
            ? pick(start)
            : t('missions.go')
  return <span className={cn('mission-strip', next && 'is-loud')}>{label}</span>
}
