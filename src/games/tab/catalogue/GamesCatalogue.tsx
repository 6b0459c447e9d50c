import { Rocket, Search, X } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { perUserMemory } from '#/core/storage/persistedStore'
import { HUB } from '#/games/platform/game'
import { catalogueEntries, featuredGames, GAME_SHELVES, type GameEntry, type GameShelf } from '#/games/platform/gameCatalogue'
import { quickStart } from '#/games/platform/gamePaths'
import { GAMES } from '#/games/platform/games'
import { highlightRow } from '#/games/platform/hub/hubSheet'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { refreshCatalogue } from '#/games/platform/hub/refreshHub'
import { firstTables } from '#/games/platform/tables'
import { Button } from '#/ui/kit/buttons/Button'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { Input } from '#/ui/kit/fields/Input'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { Screen } from '#/ui/kit/screens/Screen'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useBackClose } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { SHELF_LABELS, SHELF_SUBLABELS, shownUpcoming, upcomingShelf } from '../gameShelves'
import { useTables } from '../hub/useTables'
import { NextGameArt } from '../upcoming/NextGameArt'
import { type NextGame, useNextGamesStore } from '../upcoming/nextGamesStore'
import { PublishRequestSheet } from '../upcoming/PublishRequestSheet'
import { gamesOnShelf, leadingGame } from './catalogue'
import { FavoriteGames } from './FavoriteGames'
import { GameCarousel } from './GameCarousel'
import { GameSearchResults } from './GameSearchResults'
import { LiveNowStrip } from './LiveNowStrip'
import { RateForCoinsStrip } from './RateForCoinsStrip'
import { ComingGameCard, NardCard, ShelfGameCard } from './ShelfCard'
import './catalogue.css'

/** The search of the last visit, for the user's return from a game that they have found. */
const lastSearch = perUserMemory(() => ({ visit: '', query: null as string | null }))

/** All games, including the upcoming ones. */
export function GamesCatalogue() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const rows = useGamesHub(({ catalogueRows }) => catalogueRows)
  const { rows: planned, sync } = useNextGamesStore()
  const visit = useLocation().key
  /** Null while the search is closed. */
  const [query, setShownQuery] = useState(() => (lastSearch().visit === visit ? lastSearch().query : null))
  function setQuery(text: string | null): void {
    Object.assign(lastSearch(), { visit, query: text })
    setShownQuery(text)
  }
  const [publishing, setPublishing] = useState(false)
  const closeSearch = () => setQuery(null)
  useBackClose(query !== null, closeSearch)
  useLoad(refreshCatalogue, [], { refreshes: true })
  useLoad(sync, [], { refreshes: true })

  const entries = catalogueEntries(rows)
  const featured = featuredGames(entries)
  const soon = shownUpcoming(planned)
  const live = entries.reduce((sum, entry) => sum + (entry.live ?? 0), 0)
  const reward = rows?.[0]?.review_coins ?? 0
  const openGame = (game: GameEntry['id']) => navigate(`/games/${game}`)
  const playGame = (game: GameEntry['id']) => quickStart(game, navigate)
  const running = firstTables(useTables()).find(({ playing }) => playing)
  function showRunningTable(): void {
    navigate(HUB)
    highlightRow(`table-${running!.id}`)
  }
  const openUpcoming = () => navigate('/game/next')
  const openNard = () => navigate('/nard/lobby')
  const count = { n: num(GAMES.length), soon: num(soon.length) }
  const searching = query !== null
  return (
    <>
      <Screen
        ref={useScrollRestoration()}
        close={searching ? false : undefined}
        onBack={searching ? closeSearch : undefined}
        title={t('games.title')}
        hint={t(soon.length ? 'games.count' : 'games.count.only', count)}
        header={
          searching && (
            <Input
              autoFocus={!query}
              role="searchbox"
              enterKeyHint="search"
              aria-label={t('games.search')}
              placeholder={t('games.search.hint')}
              value={query}
              className="min-h-11"
              onChange={({ target }) => setQuery(target.value)}
            />
          )
        }
        action={
          <HeaderButton
            round
            className="min-h-10 min-w-10"
            label={t(searching ? 'common.close' : 'games.search')}
            icon={searching ? <X size={19} /> : <Search size={19} />}
            onClick={() => setQuery(searching ? null : '')}
          />
        }
        className="gap-6"
      >
        {query?.trim() ? (
          <GameSearchResults query={query} entries={entries} soon={soon} onOpen={openGame} onNard={openNard} onSoon={openUpcoming} />
        ) : (
          <>
            {/* A new order resets the carousel to its first poster. Otherwise it would follow the poster that was visible before. */}
            <GameCarousel key={String(featured.map(({ id }) => id))} games={featured} onOpen={openGame} onPlay={playGame} />
            {live > 0 && <LiveNowStrip total={live} entries={entries} onOpen={openGame} onWatch={running && showRunningTable} />}
            <FavoriteGames entries={entries} onOpen={openGame} onPlay={playGame} />
            {reward > 0 && <RateForCoinsStrip reward={reward} entries={entries} onOpen={openGame} />}
            {GAME_SHELVES.map((shelf) => (
              <Shelf key={shelf} shelf={shelf} entries={entries} soon={soon} onOpen={openGame} onNard={openNard} onSoon={openUpcoming} />
            ))}
            <VoteBanner soon={soon} onVote={openUpcoming} />
            <PublishBanner onAsk={() => setPublishing(true)} />
          </>
        )}
      </Screen>
      <PublishRequestSheet open={publishing} onClose={() => setPublishing(false)} />
    </>
  )
}

interface ShelfProps {
  shelf: GameShelf
  entries: readonly GameEntry[]
  soon: readonly NextGame[]
  onOpen: (game: GameEntry['id']) => void
  onNard: () => void
  onSoon: () => void
}

function Shelf({ shelf, entries, soon, onOpen, onNard, onSoon }: ShelfProps) {
  const t = useT()
  const games = gamesOnShelf(entries, shelf)
  const coming = soon.filter((game) => upcomingShelf(game) === shelf)
  if (!games.length && !coming.length) return null
  return (
    <section>
      <SectionHeader title={t(SHELF_LABELS[shelf])} hint={t(SHELF_SUBLABELS[shelf])} />
      <Scroller fade={false} className="-mx-4 scrollbar-none flex gap-2.5 px-4">
        {games.map((entry) => (
          <ShelfGameCard key={entry.id} entry={entry} onOpen={() => onOpen(entry.id)} />
        ))}
        {shelf === 'board' && <NardCard onOpen={onNard} />}
        {coming.map((game) => (
          <ComingGameCard key={game.id} game={game} onOpen={onSoon} />
        ))}
      </Scroller>
    </section>
  )
}

function VoteBanner({ soon, onVote }: { soon: readonly NextGame[]; onVote: () => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const leader = leadingGame(soon)
  if (!leader) return null
  return (
    <PlainButton
      className="flex w-full items-center gap-3 rounded-card bg-brand-soft p-3 text-start transition-transform active:scale-[0.985]"
      feel="select"
      onClick={onVote}
    >
      <NextGameArt game={leader.game} className="size-14 rounded-[17px]" />
      <span className="min-w-0 flex-1">
        <b className="h3 block">{t('games.vote.title')}</b>
        {leader.percent > 0 && (
          <span className="small block text-ink-muted">
            {t('games.vote.sub', { name: pick(leader.game.title), pct: num(leader.percent) })}
          </span>
        )}
      </span>
      <b className="small shrink-0 rounded-full bg-brand bg-sheen px-4 py-1.5 text-on-brand">{t('games.vote.go')}</b>
    </PlainButton>
  )
}

function PublishBanner({ onAsk }: { onAsk: () => void }) {
  const t = useT()
  return (
    <Card className="flex items-start gap-4 p-4">
      <span
        aria-hidden="true"
        className="-rotate-8 mt-1 grid size-14 shrink-0 place-items-center rounded-[17px] bg-gold-fill text-on-gold shadow-glow-gold"
      >
        <Rocket size={28} strokeWidth={1.9} />
      </span>
      <div className="min-w-0 flex-1">
        <h2 className="h3">{t('games.publish.title')}</h2>
        <p className="small text-ink-muted">{t('games.publish.sub')}</p>
        <Button variant="tonal" tone="gold" size="sm" className="mt-3" onClick={onAsk}>
          {t('games.publish.go')}
        </Button>
      </div>
    </Card>
  )
}
