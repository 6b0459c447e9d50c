import { keepBoardNews } from '#/competitions/boardNews'
import { useCompetitions } from '#/competitions/competitionsStore'
import { type MyWeeklyRank, useMyWeeklyRank } from '#/competitions/ranking/useBoards'
import { useNow } from '#/core/clock/useNow'
import { useNum, useT } from '#/core/i18n/hooks'
import { GAME_CATALOGUE, HUB_TILES } from '#/games/platform/gameCatalogue'
import { MINUTE } from '#/lib/time'
import { useIsBlocked } from '#/people/blocked'
import { useMissionsStore } from '#/rewards/missions/missionsStore'
import { useFreeSpins } from '#/rewards/wheel/useFreeSpins'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { rankingLines } from './rankingLines'
import { ShortcutTiles, type Tile, type TileId } from './ShortcutTiles'

interface ShortcutsProps {
  active: boolean
  /** Whether the page has been opened in this run. Nothing is requested before that. */
  seen: boolean
}

/** The tiles with their news. */
export const Shortcuts = ({ active, seen }: ShortcutsProps) =>
  seen ? <RankedTiles active={active} seen /> : <Tiles active={active} seen={false} rank={null} paid={false} />

const RankedTiles = (shown: ShortcutsProps) => <Tiles {...shown} {...useMyWeeklyRank()} />

function Tiles({ active, seen, rank, paid }: MyWeeklyRank & ShortcutsProps) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const spins = useFreeSpins(seen)
  const rewards = useMissionsStore(({ claim }) => claim.length)
  const ranking = useRankingTileLines()

  const tiles: Record<TileId, Omit<Tile, 'id'>> = {
    shop: { badge: 0, news: [] },
    missions: { badge: rewards, news: rewards ? [{ text: t('tile.missions.ready', { n: num(rewards) }) }] : [] },
    wheel: {
      badge: spins ?? 0,
      news: spins === null ? [] : [{ text: spins ? t('tile.wheel.free', { n: num(spins) }) : t('tile.wheel.tomorrow') }],
    },
    ranking: { badge: 0, rank, paid, news: ranking },
  }
  return (
    <ShortcutTiles
      tiles={HUB_TILES.map((id) => ({ id, ...tiles[id] }))}
      live={active}
      onOpen={(tile, personId) => (personId === undefined ? navigate(`/${tile}`) : navigate(`/u/${personId}`))}
    />
  )
}

/** Uses the first game whose weekly ranking is known. */
export function useRankingTileLines() {
  const t = useT()
  const num = useNum()
  const { rankings, boardNews } = useCompetitions()
  const now = useNow(MINUTE)
  const isBlocked = useIsBlocked()
  const key = GAME_CATALOGUE.map(({ id }) => `${id}:week`).find((board) => rankings[board])
  if (!key) return []
  const news = keepBoardNews([], boardNews[key] ?? [], now).filter(({ person }) => !isBlocked(person.id))
  return rankingLines(rankings[key]!, news, now, { t, num })
}
