/*
 * Turns a cup's standings into a list with places and prizes. Places come from the order of
 * `rows`, so the caller must pass them sorted. The loading state matters only while there are no
 * rows: standings that are already there stay visible during a reload or after a failed one.
 */
import { useIsMe } from '#/account/ownIdentity'
import { useNum, useT } from '#/core/i18n/hooks'
import { lastPaid, prizeFor } from '#/core/rules/cups'
import { ToyArt } from '#/rewards/ToyArt'
import { TOY_ART } from '#/rewards/toys'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { syncCup } from '../competitionApi'
import { StandingRow } from '../StandingRow'
import type { Cup, CupRow } from './cup'

const SHOWN = 10

interface CupBoardListProps {
  cup: Cup
  /** In order, including the user's own row. */
  rows: readonly CupRow[]
  /** Whether the server's standings are still loading or failed to load. */
  unread: false | 'waiting' | 'lost'
}

/** The first ten of a cup, and the user's own rank below them. */
export function CupBoardList({ cup, rows, unread }: CupBoardListProps) {
  const t = useT()
  const num = useNum()
  const isMe = useIsMe()
  const isOwn = ({ userId }: CupRow) => isMe(userId)
  const paid = lastPaid(cup)
  // -1 if the user isn't in the standings, which also leaves `ownRow` undefined.
  const ownIndex = rows.findIndex(isOwn)
  // Index 9 is tenth place and already among the first ten, so the extra row starts at index 10,
  // place 11.
  const ownRow = ownIndex >= SHOWN ? rows[ownIndex] : undefined
  // Points needed to pass the last paid place. If that place has 40 points and the user 30, it is
  // 40 − 30 + 1 = 11, as 40 would only draw level. With fewer rows than paid places, the missing
  // row counts as 0.
  const toPrize = ownRow && Math.max(0, (rows[paid - 1]?.points ?? 0) - ownRow.points + 1)
  const formatMatches = (row: CupRow) => t('cup.board.matches', { n: num(row.matches) })
  return (
    <ListGroup title={t('cup.board')} action={paid > 0 && <span className="tiny">{t('cup.board.paidTo', { n: num(paid) })}</span>}>
      {!rows.length && <NoRows cup={cup} unread={unread} />}
      {rows.slice(0, SHOWN).map((row, k) => (
        <StandingRow
          key={row.userId}
          place={k + 1}
          person={row.person}
          mine={isOwn(row)}
          points={row.points}
          note={formatMatches(row)}
          prize={<GemPrize gems={prizeFor(cup, k + 1)} />}
        />
      ))}
      {ownRow && (
        <StandingRow
          mine
          place={ownIndex + 1}
          person={null}
          points={ownRow.points}
          note={paid && ownIndex >= paid ? t('cup.board.toPaid', { n: num(toPrize!) }) : formatMatches(ownRow)}
          prize={<GemPrize gems={prizeFor(cup, ownIndex + 1)} />}
        />
      )}
    </ListGroup>
  )
}

function NoRows({ cup, unread }: Pick<CupBoardListProps, 'cup' | 'unread'>) {
  const t = useT()
  if (unread === 'waiting') return <ListSkeleton rows={4} faces />
  // Only 'lost' gets here, as 'waiting' has returned above. The retry loads this one cup.
  if (unread) return <OfflineState onRetry={() => syncCup(cup.id)} className="py-6" />
  return (
    <EmptyState small drawing={<ToyArt src={TOY_ART.trophy} size={150} fallback={null} />} title={t('cup.board.none')} className="py-6" />
  )
}

function GemPrize({ gems }: { gems: number }) {
  if (!gems) return null
  return (
    <span className="tiny inline-flex items-center gap-0.5 text-ink-muted tabular-nums">
      <CurrencySum currency="gem" value={gems} size={13} after />
    </span>
  )
}
