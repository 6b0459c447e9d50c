import { keepBoardNews } from '#/competitions/boardNews'
import { useCompetitions } from '#/competitions/competitionsStore'
import { type MyWeeklyRank, useMyWeeklyRank } from '#/competitions/ranking/useBoards'
import { useNow } from '#/core/net/useNow'
import { GAME_CATALOGUE, HUB_TILES } from '#/games/platform/gameCatalogue'
import { MINUTE } from '#/lib/time'
import { useNavigate } from '#/lib/useNavigate'
import { useMissionsStore } from '#/rewards/missions/missionsStore'
import { useWalletStore } from '#/rewards/walletStore'
import { freeSpinsLeft, useWheelStore } from '#/rewards/wheel/wheelStore'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { rankingLines } from './rankingLines'
import { ShortcutTiles, type Tile, type TileId } from './ShortcutTiles'

interface ShortcutsProps {
  active: boolean
  /** Whether the page has been opened in this run. Ranks aren't requested before that. */
  seen: boolean
}

/** The tiles with their news. */
export const Shortcuts = ({ active, seen }: ShortcutsProps) =>
  seen ? <RankedTiles active={active} /> : <Tiles active={active} rank={null} paid={false} />

const RankedTiles = ({ active }: { active: boolean }) => <Tiles active={active} {...useMyWeeklyRank()} />

function Tiles({ active, rank, paid }: MyWeeklyRank & { active: boolean }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const gold = useWalletStore((wallet) => wallet.gold)
  const spins = freeSpinsLeft(useWheelStore(), gold)
  const rewards = useMissionsStore(({ claim }) => claim.length)
  const ranking = useRankingTileLines()

  const tiles: Record<TileId, Omit<Tile, 'id'>> = {
    shop: { badge: 0, news: [] },
    missions: { badge: rewards, news: rewards ? [{ text: t('tile.missions.ready', { n: num(rewards) }) }] : [] },
    wheel: { badge: spins, news: [{ text: spins ? t('tile.wheel.free', { n: num(spins) }) : t('tile.wheel.tomorrow') }] },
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
  const pick = usePick()
  const { rankings, boardNews } = useCompetitions()
  const now = useNow(MINUTE)
  const key = GAME_CATALOGUE.map(({ id }) => `${id}:week`).find((one) => rankings[one])
  return key ? rankingLines(rankings[key]!, keepBoardNews([], boardNews[key] ?? [], now), now, { t, num, pick }) : []
}
