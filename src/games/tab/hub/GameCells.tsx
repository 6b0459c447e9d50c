import { useShallow } from 'zustand/react/shallow'
import { pathForGame, pathProgress } from '#/competitions/paths/challengePaths'
import { useChallengesStore } from '#/competitions/paths/challengesStore'
import { useMyWeeklyRank } from '#/competitions/ranking/useBoards'
import { useNum, useT } from '#/core/i18n/hooks'
import { CHALLENGE_CHIP_ART, GAME_NAME_KEYS, type GameId } from '#/games/platform/gameCatalogue'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { ToyArt } from '#/rewards/ToyArt'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useNavigate } from '#/ui/navigation/useNavigate'

const CELL = 'flex items-center justify-center gap-1.5 transition-opacity active:opacity-60'

/** The user's progress in the game's challenges. */
export function ChallengeCell({ game }: { game: GameId }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const claims = useChallengesStore(({ claimed }) => claimed)
  const path = pathForGame(game)
  // Selects only what is displayed, because the counts change with every card and message.
  const progress = useBadgeStore(
    useShallow(({ counts }) => {
      if (!path) return null
      const { rows, claimed, total } = pathProgress(path, claims, counts)
      return { claimed, total, ready: rows.some(({ state }) => state === 'ready') }
    }),
  )
  if (!path || !progress) return <span />
  const { claimed, total, ready } = progress
  const values = { name: t(GAME_NAME_KEYS[game]), done: num(claimed), total: num(total) }
  return (
    <PlainButton
      aria-label={t(ready ? 'challenges.cardReady' : 'challenges.card', values)}
      className={CELL}
      feel="select"
      onClick={() => navigate(`/challenges/${path.id}`)}
    >
      <span className="relative">
        <ToyArt src={CHALLENGE_CHIP_ART} size={20} fallback={<i className="block size-2 rounded-full bg-gold-metal" />} />
        {ready && <i className="-top-0.5 -start-0.5 absolute size-[7px] rounded-full bg-count ring-2 ring-ground" />}
      </span>
      <bdi dir="ltr" className="small font-bold text-gold tabular-nums">
        {t('challenges.cardCount', values)}
      </bdi>
    </PlainButton>
  )
}

/** The user's rank among everyone who plays the game this week. */
export function WeeklyRankCell({ game }: { game: GameId }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { rank } = useMyWeeklyRank(game)
  if (rank === null) return null
  return (
    <PlainButton
      aria-label={t('rank.tile.rank', { rank: num(rank) })}
      className={CELL}
      feel="select"
      onClick={() => navigate(`/ranking?game=${game}`)}
    >
      <span className="text-[10px] text-ink-muted">{t('game.rank.short')}</span>
      <b className="small tabular-nums">{num(rank)}</b>
    </PlainButton>
  )
}
