import { Check, Lock } from 'lucide-react'
import { type Translate, useNum, usePick, useT } from '#/core/i18n/hooks'
import type { Bilingual } from '#/core/i18n/locale'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { Badge } from '#/ui/kit/text/Badge'
import { RewardChips } from '../RewardChips'
import { MissionArt } from './MissionArt'
import type { MissionActions } from './MissionTile'
import { minutesText } from './minutesText'
import { isInReview, isTaken, type MissionCard } from './missionCards'
import { isLinkedMission, pendingText } from './missionLinks'

interface Words {
  t: Translate
  num: (value: number) => string
  pick: (pair: Bilingual) => string
}

/** The label at the end of the row, and the action of a tap. Without an action, the label only informs. */
function getChip(
  card: MissionCard,
  { t, num, pick }: Words,
): { label: string; operation?: 'claim' | 'act' | 'start'; icon?: boolean } | null {
  const { mission, status, claim, lockedLevel, cooling, mailed } = card
  const { id, verification, action, go } = mission
  if (claim) return { label: t('missions.claim'), operation: claim === 'open' ? 'claim' : undefined }
  if (isTaken(card) && !cooling) return { label: t('missions.taken'), icon: true }
  if (lockedLevel !== null) return { label: t('missions.locked.level', { n: num(lockedLevel) }) }
  if (cooling) return { label: t('missions.ready', { t: minutesText(cooling, t, num) }) }
  if (isInReview(card)) return null
  if (id === 'ad.watch') return { label: t('missions.watch'), operation: 'act' }
  if (status === 'rejected') return { label: t('missions.resend'), operation: 'act' }
  if (verification === 'issued' && !isLinkedMission(mission))
    return { label: t(status === 'pending' ? 'missions.issued.again' : 'missions.issued.see'), operation: 'act' }
  if (verification === 'inbox') return { label: t(mailed ? 'missions.inbox.enter' : 'missions.inbox.send'), operation: 'act' }
  if (verification === 'auto') return go ? { label: t('missions.go'), operation: 'start' } : null
  const name = action?.short ?? action?.label
  return { label: name ? pick(name) : t('missions.go'), operation: 'act' }
}

function getLine(card: MissionCard, { t, num, pick }: Words): string | null {
  const { mission, status, progress, lockedLevel, cooling, mailed, reason } = card
  const { target, note, verification } = mission
  if (lockedLevel !== null) return null
  if (status === 'pending') return t(pendingText(mission))
  if (status === 'rejected') return reason ? pick(reason) : t('missions.rejected')
  if (verification === 'inbox' && mailed && status === 'open') return t('missions.inbox.waiting')
  if (cooling) return null
  if (target > 1) return t('missions.count', { done: num(Math.min(progress, target)), total: num(target) })
  return note ? pick(note) : null
}

/** One of several similar missions, which may already be done. */
function TwinButton({ card, onAct, onClaim }: Pick<MissionActions, 'onAct' | 'onClaim'> & { card: MissionCard }) {
  const t = useT()
  const pick = usePick()
  const { mission, status, claim } = card
  const name = pick(mission.action?.short ?? mission.action?.label ?? { fa: '', en: '' })
  if (status === 'pending' || isTaken(card))
    return (
      <span className="small min-w-0 flex-1 text-center text-ink-muted">
        {name} · {t(status === 'pending' ? 'missions.review.sent' : 'missions.taken')}
      </span>
    )
  return (
    <Button
      variant="tonal"
      tone="gold"
      className="min-w-0 flex-1"
      disabled={claim === 'offline' || claim === 'sending'}
      onClick={({ currentTarget }) => (claim ? onClaim(mission, currentTarget) : onAct(mission))}
    >
      {claim ? t('missions.claim') : name || t('missions.go')}
    </Button>
  )
}

interface MissionRowProps extends MissionActions {
  card: MissionCard
  /** Similar missions, such as a review in each store. Each gets its own button. */
  twins?: readonly MissionCard[]
}

/** A mission as a row of its own. */
export function MissionRow({ card, twins = [], onAct, onClaim, onStart }: MissionRowProps) {
  const words = { t: useT(), num: useNum(), pick: usePick() }
  const { t, pick } = words
  const { mission, lockedLevel, cooling, fresh, claim } = card
  const hasTwins = twins.length > 1
  const taken = isTaken(card)
  const rests = cooling > 0 || lockedLevel !== null
  const chip = hasTwins ? null : getChip(card, words)
  const line = hasTwins ? t('missions.review.note') : getLine(card, words)
  const content = (
    <>
      {lockedLevel === null ? (
        <MissionArt id={mission.id} icon={mission.icon} iconSize={22} size={52} className={taken || rests ? 'opacity-55' : undefined} />
      ) : (
        <span className="grid size-13 shrink-0 place-items-center text-ink-faint">
          <Lock size={22} aria-hidden="true" />
        </span>
      )}
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-1.5">
          <span className={cn('h3', taken && 'text-ink-faint')}>{hasTwins ? t('missions.review.title') : pick(mission.title)}</span>
          {fresh && !taken && <Badge tone="love">{t('missions.fresh')}</Badge>}
        </span>
        {line && <span className="small block text-ink-muted">{line}</span>}
        <span className={cn('mt-1 block', (taken || lockedLevel !== null) && 'opacity-55')}>
          <RewardChips rewards={mission.reward} max={3} size={17} strong />
        </span>
      </span>
      {chip && (
        <span className={cn('mission-chip', claim === 'sending' || chip.operation === 'claim' ? 'is-loud' : !chip.operation && 'is-quiet')}>
          {chip.icon && <Check size={14} strokeWidth={2.8} aria-hidden="true" />}
          {claim === 'sending' ? <Spinner size={18} /> : chip.label}
        </span>
      )}
    </>
  )
  const operation = chip?.operation
  return (
    <div data-kv-row={mission.id} className={cn('mission-row', claim && 'is-claimable', rests && 'opacity-70')}>
      {operation || taken || claim ? (
        <PlainButton
          disabled={!operation}
          className="flex w-full items-center gap-3 text-start"
          feel="select"
          onClick={({ currentTarget }) => {
            if (operation === 'claim') onClaim(mission, currentTarget)
            else if (operation === 'act') onAct(mission)
            else onStart(mission)
          }}
        >
          {content}
        </PlainButton>
      ) : (
        <div className="flex items-center gap-3">{content}</div>
      )}
      {hasTwins && (
        <div className="mt-3 flex gap-2">
          {twins.map((twin) => (
            <TwinButton key={twin.mission.id} card={twin} onAct={onAct} onClaim={onClaim} />
          ))}
        </div>
      )}
    </div>
  )
}
