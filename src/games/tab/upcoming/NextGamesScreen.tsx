/*
 * Splits the stored games by state into sections, and opens a sheet for the game that the user
 * taps. Loading goes through the store's `sync`, so the lists here are derived from `rows` on each
 * render and follow any vote or payment that replaces a row. The screen itself remembers only
 * which game's sheet is open and whether the suggestion sheet is. Games in development come first,
 * then the games open for votes, then the user's own ideas and the finished games.
 */
import { Lightbulb } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { WalletBalances } from '#/rewards/WalletBalances'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { QuietCity } from '#/ui/kit/pictures/drawings'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { Badge } from '#/ui/kit/text/Badge'
import { useCoverShell } from '#/ui/navigation/navigation'
import { NextGameArt } from './NextGameArt'
import { NextGameCard } from './NextGameCard'
import { NextGameSheet } from './NextGameSheet'
import { NextGameStats } from './NextGameStats'
import { type NextGame, sortByDemand, useNextGamesStore } from './nextGamesStore'
import { ProposeGameSheet } from './ProposeGameSheet'
import './upcoming.css'

/**
 * Takes an id rather than a game, because the store replaces a row's object on each vote. A kept
 * object would go stale.
 */
type Open = (id: number) => void

/** The planned games, which users can vote for, support with coins and suggest. */
export function NextGamesScreen() {
  const t = useT()
  const { rows, loaded, failed, sync } = useNextGamesStore()
  const [shown, setShown] = useState<number | null>(null)
  const [proposing, setProposing] = useState(false)
  useCoverShell()
  useLoad(sync, [])

  // Coins decide first and votes only break a tie: 50 coins with 1 vote come before 40 coins with
  // 90 votes. `filter` keeps the order, so both shelves below are sorted by this one call.
  const listed = sortByDemand(rows.filter(({ state }) => state === 'listed'))
  const house = listed.filter(({ byPlayer }) => !byPlayer)
  const players = listed.filter(({ byPlayer }) => byPlayer)
  // The reader in the store turns an unknown state into `idea`, so `own` also keeps such rows of
  // other users off the list.
  const ideas = rows.filter(({ state, own }) => state === 'idea' && own)
  const done = rows.filter(({ state }) => state === 'done')
  // Without rows, the bones give way to either the offline or the empty state. If a later load
  // fails while rows are known, they stay visible, because the offline state needs an empty list.
  // The button for suggestions doesn't depend on loading, but the text for an empty players' shelf
  // waits for rows, so it never stands beside the empty state.
  return (
    <>
      <Screen title={t('next.title')} hint={t('next.hint')} action={<WalletBalances />}>
        {!loaded && <Loading />}
        {loaded &&
          !rows.length &&
          (failed ? <OfflineState onRetry={sync} /> : <EmptyState small drawing={<QuietCity />} title={t('next.empty')} />)}
        {rows.map((game) => game.state === 'next' && <BeingBuilt key={game.id} game={game} onOpen={setShown} />)}
        {house.length > 0 && (
          <section>
            <SectionHeader title={t('next.section.house')} />
            <Shelf games={house} onOpen={setShown} />
          </section>
        )}
        <section>
          <SectionHeader title={t('next.section.players')} />
          {players.length ? (
            <Shelf games={players} onOpen={setShown} />
          ) : (
            rows.length > 0 && <p className="small px-1 text-ink-muted">{t('next.section.players.empty')}</p>
          )}
          <Button size="lg" block className="mt-3" icon={<Lightbulb aria-hidden="true" size={20} />} onClick={() => setProposing(true)}>
            {t('next.propose')}
          </Button>
        </section>
        {ideas.length > 0 && (
          <ListGroup title={t('next.mine')}>
            {ideas.map((game) => (
              <Row key={game.id} game={game} hint={<IdeaState game={game} />} />
            ))}
          </ListGroup>
        )}
        {done.length > 0 && (
          <ListGroup title={t('next.state.done')}>
            {done.map((game) => (
              <Row key={game.id} game={game} hint={<Votes game={game} />} />
            ))}
          </ListGroup>
        )}
        <AdSlot slot="game.next.footer" />
      </Screen>
      <NextGameSheet id={shown} onClose={() => setShown(null)} />
      <ProposeGameSheet open={proposing} onClose={() => setProposing(false)} />
    </>
  )
}

/**
 * Keeps the order it is given, so callers must sort first. It binds each card to its own id.
 */
const Shelf = ({ games, onOpen }: { games: NextGame[]; onOpen: Open }) => (
  <div className="grid grid-cols-2 gap-2.5">
    {games.map((game) => (
      <NextGameCard key={game.id} game={game} onOpen={() => onOpen(game.id)} />
    ))}
  </div>
)

/**
 * In the text column, `min-w-0` lets the flex item become narrower than its content. Without it, a
 * long title would widen the card instead of being truncated.
 */
function BeingBuilt({ game, onOpen }: { game: NextGame; onOpen: Open }) {
  const t = useT()
  const pick = usePick()
  return (
    <PlainButton
      className="flex w-full overflow-hidden rounded-card bg-surface text-start shadow-elev-1 inset-ring inset-ring-line transition-transform duration-150 ease-kv active:scale-[0.98]"
      feel="select"
      onClick={() => onOpen(game.id)}
    >
      <NextGameArt game={game} size="xl" className="min-h-34 w-32 self-stretch" />
      <span className="flex min-w-0 flex-1 flex-col items-start justify-center gap-1 p-3.5">
        <Badge tone="live" className="font-bold">
          {t('next.state.next')}
        </Badge>
        <b className="h2 max-w-full truncate">{pick(game.title)}</b>
        <span className="small line-clamp-2 text-ink-muted">{pick(game.blurb)}</span>
        <NextGameStats game={game} />
      </span>
    </PlainButton>
  )
}

/**
 * Has no tap handler, so ideas and finished games don't open the sheet.
 */
function Row({ game, hint }: { game: NextGame; hint: ReactNode }) {
  const pick = usePick()
  return (
    <ListRow wrap lead={<NextGameArt game={game} size="sm" className="size-11 rounded-field" />} title={pick(game.title)} hint={hint} />
  )
}

/**
 * Both `pending` and a missing review read as a plain idea. Only a rejection is worded
 * differently.
 */
function IdeaState({ game: { review, reason } }: { game: NextGame }) {
  const t = useT()
  if (review !== 'rejected') return t('next.state.idea')
  // A missing reason is filtered out before joining, so a rejection without one shows no trailing
  // dot.
  return [t('next.state.rejected'), reason && t('next.reason', { reason })].filter(Boolean).join(' · ')
}

function Votes({ game: { votes } }: { game: NextGame }) {
  const t = useT()
  const num = useNum()
  return t('next.votes', { n: num(votes) })
}

/**
 * The heights and the grid copy the real layout: `h-34` is the minimum height of `BeingBuilt`, and
 * the two columns have the gap of `Shelf`. Change them together, or the content will jump when the
 * games arrive.
 */
function Loading() {
  const t = useT()
  return (
    <Bones label={t('next.title')} className="flex flex-col gap-5">
      <Bone className="h-34 rounded-card" />
      <div className="grid grid-cols-2 gap-2.5">
        <Bone className="h-52 rounded-card" />
        <Bone className="h-52 rounded-card" />
      </div>
    </Bones>
  )
}
