import { Play, Star, UserPlus } from 'lucide-react'
import { useRef, useState } from 'react'
import { Navigate } from 'react-router'
import { buildSettings } from '#/core/build/buildSettings'
import { openStoreListing } from '#/core/device/distribution'
import { haptic } from '#/core/device/haptics'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { openExternal } from '#/core/device/openExternal'
import { useNum, useT } from '#/core/i18n/hooks'
import {
  catalogueEntries,
  GAME_NAME_KEYS,
  GAME_TINTS,
  GAME_WHAT_KEYS,
  type GameId,
  gameArtUrl,
  gameById,
} from '#/games/platform/gameCatalogue'
import { friendPath, quickStart } from '#/games/platform/gamePaths'
import { gameOf } from '#/games/platform/games'
import { GameArt } from '#/games/platform/hub/GameArt'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { useGameRating, useRatingWords } from '#/games/platform/reviews/gameRating'
import type { Rating } from '#/games/platform/reviews/gameReviews'
import { RateSheet } from '#/games/platform/reviews/RateSheet'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { StatRow } from '#/ui/kit/lists/StatRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Screen } from '#/ui/kit/screens/Screen'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { GameReviews } from './GameReviews'
import { RateCard } from './RateCard'
import { ScreenshotStrip } from './ScreenshotStrip'
import { useGameReviews } from './useGameReviews'

/** A game's own page: its description, screenshots and reviews. */
export function GamePage({ id }: { id: string }) {
  const listed = gameById(id)
  if (listed) return <KnownGame game={listed.id} />
  const place = gameOf(id)?.lobby
  return place ? <Navigate replace to={place} /> : <NewerGame />
}

/** Shown for a game that needs a newer version of the app. */
function NewerGame() {
  const t = useT()
  async function openUpdate(): Promise<void> {
    const opened = (await openStoreListing()) === 'opened' || (await openExternal(`https://${buildSettings.publicWebHost}`))
    if (!opened) pushAlert({ id: 'update', tone: 'danger', title: t('update.openFailed') })
  }
  return (
    <Screen title="">
      <EmptyState
        drawing={<img src="/toys/newboard.webp" alt="" width={150} height={150} />}
        title={t('games.newer')}
        text={t('games.newer.body')}
        action={{ label: t('update.cta'), onPress: openUpdate }}
        className="my-auto"
      />
    </Screen>
  )
}

function KnownGame({ game }: { game: GameId }) {
  const t = useT()
  const reviewState = useGameReviews(game)
  const entry = catalogueEntries(useGamesHub(({ catalogueRows }) => catalogueRows)).find(({ id }) => id === game)!
  const reviews = useRef<HTMLElement>(null)
  /** The stars with which the sheet opens; null while it is closed. */
  const [stars, setStars] = useState<number | null>(null)
  const { page } = reviewState
  const rating = useGameRating(game, page)
  const name = t(GAME_NAME_KEYS[game])
  return (
    <>
      <Screen title={name} picture={<Hero game={game} />} className="relative -mt-14">
        <header className="flex items-end gap-3">
          <GameArt game={game} size="sm" className="size-19 rounded-[22px] shadow-elev-2 ring-3 ring-bg" />
          <div className="min-w-0 flex-1">
            <h1 className="h1 truncate">{name}</h1>
            <p className="small flex items-center gap-1 text-ink-muted">
              {t('games.maker')} <b className="text-ink">{t('games.maker.kv')}</b>
              <VerifiedBadge kind="account" size={15} />
            </p>
          </div>
        </header>
        <Facts
          rating={rating}
          entry={entry}
          onRating={() => reviews.current?.scrollIntoView({ behavior: scrollBehavior(), block: 'start' })}
        />
        <PlayButtons game={game} />
        <RateCard name={name} page={page} waiting={reviewState.signedIn && !page} onRate={setStars} />
        <p className="px-1 text-ink-muted">{t(GAME_WHAT_KEYS[game])}</p>
        <ScreenshotStrip game={game} />
        <GameReviews ref={reviews} rating={rating} state={reviewState} />
      </Screen>
      <RateSheet
        game={game}
        stars={stars}
        mine={page?.mine ?? null}
        reward={page?.reward}
        onClose={() => setStars(null)}
        onSaved={reviewState.applySavedReview}
      />
    </>
  )
}

/** The game's picture in its own light, which fades into the page. */
const Hero = ({ game }: { game: GameId }) => (
  <div
    aria-hidden="true"
    className="h-[calc(260px+var(--kv-safe-top))] [mask-image:linear-gradient(black_45%,transparent)]"
    style={{ background: `radial-gradient(120% 90% at 50% 25%, color-mix(in srgb, ${GAME_TINTS[game]} 45%, transparent), transparent)` }}
  >
    <img src={gameArtUrl(game)} alt="" draggable={false} className="mx-auto size-full max-w-160 object-cover" />
  </div>
)

interface FactsProps {
  rating: Rating | null
  entry: ReturnType<typeof catalogueEntries>[number]
  onRating: () => void
}

function Facts({ rating, entry: { seats, minutes, live }, onRating }: FactsProps) {
  const t = useT()
  const num = useNum()
  const words = useRatingWords(rating)
  return (
    <Card className="px-1 py-3">
      <StatRow
        stats={[
          {
            label: words.count,
            value: (
              <span className="inline-flex items-center gap-1">
                {words.stars}
                {rating?.avg && <Star aria-hidden="true" size={15} className="fill-gold-metal text-gold-metal" />}
              </span>
            ),
            onClick: onRating,
          },
          { label: t('games.fact.seats'), value: num(seats) },
          { label: t('games.fact.minutes'), value: `${num(minutes[0])}′` },
          { label: t('games.fact.live'), value: live === null ? '–' : <span className="text-live">{num(live)}</span> },
        ]}
      />
    </Card>
  )
}

function PlayButtons({ game }: { game: GameId }) {
  const t = useT()
  const navigate = useNavigate()
  const withFriend = friendPath(game)
  return (
    <div className="flex flex-wrap gap-2.5">
      <Button
        variant="primary"
        size="lg"
        className="grow-99 basis-9/20"
        icon={<Play size={18} fill="currentColor" />}
        onClick={() => {
          haptic('medium')
          quickStart(game, navigate)
        }}
      >
        {t('games.play')}
      </Button>
      {withFriend && (
        <Button size="lg" className="grow px-4" icon={<UserPlus size={18} />} onClick={() => navigate(withFriend)}>
          {t('football.lobby.friend')}
        </Button>
      )}
    </div>
  )
}
