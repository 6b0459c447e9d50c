import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { useWhen } from '#/core/text/useWhen'
import { gameOf } from '#/games/platform/games'
import { hasAllSince, useGameHistory } from '#/games/platform/historyStore'
import { GameArt } from '#/games/platform/hub/GameArt'
import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import { refreshGameHistory } from '#/games/platform/hub/refreshHub'
import { useHubList } from '#/games/platform/sampleGames'
import { ToyArt } from '#/rewards/ToyArt'
import { TOY_ART } from '#/rewards/toys'
import { Avatar } from '#/ui/identity/Avatar'
import { cn } from '#/ui/kit/cn'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Sheet } from '#/ui/kit/sheets/Sheet'

interface GameHistorySheetProps {
  open: boolean
  onClose: () => unknown
  onPlay: () => unknown
  onPerson: (person: { id: number }) => unknown
}

/** The finished games and what they have earned. */
export function GameHistorySheet({ open, onClose, onPlay, onPerson }: GameHistorySheetProps) {
  const t = useT()
  const games = useGameHistory()
  return (
    <Sheet open={open} onClose={onClose} title={t('game.history')} tall tone="grouped">
      {games.length ? (
        <>
          <Record games={games} />
          <ListGroup>
            {games.map((game) => (
              <HistoryRow key={game.id} entry={game} onPerson={onPerson} />
            ))}
          </ListGroup>
        </>
      ) : (
        <NoGames onPlay={onPlay} />
      )}
    </Sheet>
  )
}

/** Shown if there are no games, if they are still loading, or if they can't be loaded. */
function NoGames({ onPlay }: Pick<GameHistorySheetProps, 'onPlay'>) {
  const t = useT()
  const isUnread = useHubList('history') === null
  const { failed, reload } = useLoad(isUnread && refreshGameHistory, [])
  if (isUnread) return failed ? <OfflineState onRetry={reload} /> : <ListSkeleton rows={4} faces />
  return (
    <EmptyState
      drawing={<ToyArt src={TOY_ART.trophy} size={132} fallback={null} />}
      title={t('game.history.empty')}
      text={t('game.history.empty.sub')}
      action={{
        label: t('game.quick.cta'),
        onPress: () => {
          haptic('medium')
          onPlay()
        },
      }}
    />
  )
}

function Record({ games }: { games: readonly GameHistoryRow[] }) {
  const t = useT()
  const num = useNum()
  const wins = games.filter(({ outcome }) => outcome === 'win').length
  const coins = games.reduce((sum, game) => sum + game.coins, 0)
  return (
    <div className="mt-4 mb-3.5 flex items-center gap-3.5 rounded-[26px] bg-gold-soft p-4 shadow-elev-1">
      <ToyArt src={TOY_ART.trophy} size={92} fallback={null} eager className="-mx-1.5 -mt-8 -mb-1" />
      <span className="min-w-0 flex-1">
        <b className="h1 block">
          {t(hasAllSince(games, 0) ? 'game.history.record' : 'game.history.record.last', { n: num(wins), of: num(games.length) })}
        </b>
        <span className="small flex items-center gap-1.5 text-ink-muted">
          <CoinArt size={17} />
          {t('game.history.earned', { n: num(coins) })}
        </span>
      </span>
    </div>
  )
}

const OUTCOMES = { win: 'text-live', draw: 'text-ink-muted', lose: 'text-danger' } as const

function HistoryRow({ entry, onPerson }: { entry: GameHistoryRow } & Pick<GameHistorySheetProps, 'onPerson'>) {
  const t = useT()
  const formatWhen = useWhen()
  const { game, at, outcome, opponent, who, photo, fallback, coins } = entry
  const gameName = t(gameOf(game)?.name ?? 'game.one')
  const name = opponent
  return (
    <ListRow
      onClick={who ? () => onPerson({ id: who }) : undefined}
      lead={name ? <Avatar src={photo} fallback={fallback} /> : <GameArt game={game} size="sm" className="size-11 rounded-full" />}
      title={<bdi>{name || gameName}</bdi>}
      hint={
        <span className="flex items-center gap-1.5">
          <GameArt game={game} size="sm" className="size-4.5 rounded-md" />
          <span className="truncate">
            {gameName} · {formatWhen(at)}
          </span>
        </span>
      }
      trailing={
        <span className="grid justify-items-end">
          <b className={cn('h3', OUTCOMES[outcome])}>
            <Outcome entry={entry} />
          </b>
          {coins > 0 && (
            <span className="tiny flex items-center gap-1 font-bold">
              <CurrencySum currency="coin" value={coins} size={14} plus />
            </span>
          )}
        </span>
      }
    />
  )
}

/** The place among several players, the score, or the outcome in games with neither. */
function Outcome({ entry: { outcome, place, seats = 4, mine, theirs } }: { entry: GameHistoryRow }) {
  const t = useT()
  const num = useNum()
  if (place !== undefined) return t('game.history.place', { n: num(place), of: num(seats) })
  if (mine === undefined && theirs === undefined) return t(`quiz.${outcome}`)
  // The user's own points come first in both directions of writing, as at the end of a match.
  return (
    <span className="inline-flex">
      <span>{num(mine ?? 0)}</span>-<span>{num(theirs ?? 0)}</span>
    </span>
  )
}
