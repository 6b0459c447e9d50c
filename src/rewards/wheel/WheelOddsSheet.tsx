/*
 * Lists how likely each prize is at the given stake. The sockets of the wheel are merged into rows
 * by the title of their prize, sorted, and drawn with picture, note and chance. Users with a
 * session see the tables from the store, others the local variant of them. While only the built-in
 * tables are there and the request hasn't brought data, a skeleton or a retry takes the place of
 * the list.
 */
import { useNum, usePercent, useT } from '#/core/i18n/hooks'
import { useHasSession } from '#/core/session/tokens'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { type PrizeText, socketArt, usePrizeLabel } from './prizeText'
import { PrizeFrame } from './SpinLists'
import { WheelPrizeArt } from './WheelPrizeArt'
import { BUILT_IN_TABLES, localTables, type Socket, socketOddsPercent, stakeOf, useWheelTables } from './wheelTables'

/**
 * `socket` is the first one found with this prize and supplies the picture for the whole row.
 * `chance` is the sum in percent.
 */
interface Row extends PrizeText {
  socket: Socket
  chance: number
}

/** Combines sockets with the same prize into one row. The most likely ones come first. */
function oddsRows(sockets: readonly Socket[], textOf: (socket: Socket) => PrizeText, chanceOf: (socket: Socket) => number): Row[] {
  // The title is the key, which also makes it unique among the rows, as the React key in the list
  // requires.
  const rows = new Map<string, Row>()
  for (const socket of sockets) {
    // The title depends on the stake and the language, so the rows are built again in each render.
    const text = textOf(socket)
    const row = rows.get(text.title)
    if (row) row.chance += chanceOf(socket)
    else rows.set(text.title, { ...text, socket, chance: chanceOf(socket) })
  }
  // The rows are copied into a new array, which can be sorted in place without touching the
  // sockets.
  return [...rows.values()].sort((a, b) => b.chance - a.chance)
}

interface WheelOddsSheetProps {
  open: boolean
  onClose: () => void
  /** The stake. */
  level: number
  /** The request that brings the server's odds. */
  loading: { data?: boolean; failed: boolean; reload: () => unknown }
}

/** The probability of each prize. */
export function WheelOddsSheet({ open, onClose, level, loading }: WheelOddsSheetProps) {
  const t = useT()
  const num = useNum()
  const percent = usePercent()
  const label = usePrizeLabel()
  const all = useWheelTables()
  // Without a session the phone draws the prize itself, so the odds must come from the tables it
  // draws with.
  const tables = useHasSession() ? all : localTables(all)
  // Computed before the early return below, but not shown until the tables count as known. That
  // check compares `all` by identity: it holds only while the store still gives the built-in
  // object itself.
  const rows = oddsRows(
    tables.sockets,
    (socket) => label(socket, level),
    (socket) => socketOddsPercent(socket, tables),
  )
  // The server's odds may differ from the built-in ones.
  if (all === BUILT_IN_TABLES && !loading.data)
    return (
      <Sheet open={open} onClose={onClose} title={t('wheel.odds.title')}>
        {loading.failed ? <OfflineState inline onRetry={loading.reload} /> : <ListSkeleton />}
      </Sheet>
    )
  // The precision follows the size of the chance. 0.6 shows a fixed text for less than one
  // percent, 3.2 asks `percent` for 1 digit and 12 for 0, so small chances stay distinguishable
  // and none reads as 0.
  return (
    <Sheet open={open} onClose={onClose} title={t('wheel.odds.title')}>
      <p className="small -mt-1 mb-2 text-ink-muted">{t('wheel.mult', { n: num(stakeOf(level, tables)) })}</p>
      <ul className="divide-y divide-line">
        {rows.map(({ title, note, socket, chance }) => (
          <li key={title} className="flex min-h-14 items-center gap-3">
            <PrizeFrame level={level}>
              <WheelPrizeArt art={socketArt(socket, level, tables)} size={38} />
            </PrizeFrame>
            <span className="min-w-0 flex-1">
              <b className="h3 block">{title}</b>
              {note && <span className="tiny block text-ink-muted">{note}</span>}
            </span>
            <b className="h3 shrink-0 tabular-nums">{chance < 1 ? t('wheel.odds.under') : percent(chance, chance < 5 ? 1 : 0)}</b>
          </li>
        ))}
      </ul>
      <p className="small mt-4 text-ink-muted">{t('wheel.odds.note')}</p>
    </Sheet>
  )
}
