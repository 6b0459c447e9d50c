import { type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { failureText } from '#/core/net/request/failure'
import { useHasSession } from '#/core/session/tokens'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { layerHost } from '#/ui/kit/sheets/layerHost'
import { useFocusTrap } from '#/ui/kit/sheets/trapFocus'
import { useBackClose } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { GAME_NAME_KEYS, GAME_TINTS, type GameId, gameArtUrl } from '../gameCatalogue'
import { useRatingWords } from './gameRating'
import { fetchGameReviews, type Rating, type ReviewPage, type SavedReview, saveGameReview } from './gameReviews'
import { growFrom } from './growFrom'
import { RateSheet } from './RateSheet'
import { StarButtons, StarRow } from './Stars'
import './ratingCard.css'

interface GameRatingCardProps {
  game: GameId
  /** The element from which the card grows. */
  chip: RefObject<HTMLElement | null>
  /** Null while unknown. */
  rating: Rating | null
  /** Null until it has been read. */
  page: ReviewPage | null
  onPage: (page: ReviewPage) => void
  onClose: () => void
}

/** Saves the stars, and repeats this until the latest choice has been saved. */
async function saveLatestStars(game: GameId, wanted: RefObject<number | null>, body: string | null): Promise<SavedReview> {
  const sent = wanted.current!
  const saved = await saveGameReview(game, sent, body)
  return wanted.current === sent ? saved : saveLatestStars(game, wanted, body)
}

/** A game's picture, its ratings, and the user's own stars. */
export function GameRatingCard({ game, chip, rating, page, onPage, onClose }: GameRatingCardProps) {
  const t = useT()
  const words = useRatingWords(rating)
  const still = useReducedMotion()
  const navigate = useNavigate()
  const card = useRef<HTMLDivElement>(null)
  const [host] = useState(() => layerHost(chip.current!))
  const [leaving, setLeaving] = useState(false)
  /** The stars with which the sheet opens; null while it is closed. */
  const [stars, setStars] = useState<number | null>(null)
  /** The stars that still have to be saved. */
  const wanted = useRef<number | null>(null)
  const name = t(GAME_NAME_KEYS[game])
  const ownReview = page?.mine ?? null
  const canRate = page?.canRate === true
  const hasAccount = useHasSession()

  async function closeCard(): Promise<void> {
    if (leaving) return
    setLeaving(true)
    await growFrom(card.current!, chip.current!, 'back', still).catch(() => {})
    onClose()
  }
  useBackClose(!leaving && stars === null, closeCard)
  const growCard = useEffectEvent(() => void growFrom(card.current!, chip.current!, 'out', still).catch(() => {}))
  useLayoutEffect(() => growCard(), [])
  useFocusTrap(card, { onEscape: closeCard })

  const loadReviews = async () => onPage(await fetchGameReviews(game))
  useLoad(page === null && loadReviews, [])

  /** Changing the stars keeps the existing text. The last tap counts, whatever is still being sent. */
  async function rateGame(given: number): Promise<void> {
    if (!page) return
    if (!ownReview) return setStars(given)
    onPage({ ...page, mine: { ...ownReview, stars: given } })
    const isSending = wanted.current !== null
    wanted.current = given
    if (isSending) return
    try {
      const saved = await saveLatestStars(game, wanted, ownReview.body)
      onPage({ ...page, mine: saved.mine, summary: saved.summary })
    } catch (error) {
      haptic('error')
      pushAlert({ id: 'games.rate', tone: 'danger', title: t(failureText(error)) })
      onPage(page)
      await loadReviews().catch(() => {})
    }
    wanted.current = null
  }

  return createPortal(
    <>
      <div data-layer className="fixed inset-0 z-50 grid place-items-center px-6">
        <PlainButton
          tabIndex={-1}
          aria-label={t('common.close')}
          className="absolute inset-0 size-full bg-scrim transition-opacity duration-200 starting:opacity-0"
          style={leaving ? { opacity: 0 } : undefined}
          feel="light"
          onClick={() => void closeCard()}
        />
        <div ref={card} role="dialog" aria-modal="true" aria-label={name} tabIndex={-1} className="rating-card">
          <img src={gameArtUrl(game)} alt="" style={{ background: GAME_TINTS[game] }} />
          <div className="flex flex-col items-center px-5 pb-5">
            <h2 className="h1">{name}</h2>
            <p className="small inline-flex items-center gap-1 text-ink-muted">
              {t('games.maker')} <b>{t('games.maker.kv')}</b>
              <VerifiedBadge kind="account" size={15} />
            </p>
            <p className="mt-3 flex items-center gap-3">
              <b className="text-[34px] leading-10">{rating?.avg ? words.stars : '–'}</b>
              <span className="text-start">
                <StarRow value={rating?.avg ?? 0} />
                <span className="tiny block text-ink-muted">{words.count}</span>
              </span>
            </p>
            <div className="mt-4 w-full rounded-card bg-fill px-3 py-2.5">
              <p className="small font-bold">{t('games.rate.mine')}</p>
              <StarButtons value={ownReview?.stars ?? 0} disabled={!canRate} onPick={rateGame} />
              {!hasAccount && <p className="tiny text-ink-muted">{t('failure.account')}</p>}
              {hasAccount && page && !canRate && <p className="tiny text-ink-muted">{t('games.rate.play_first')}</p>}
            </div>
            <div className="mt-3 grid w-full grid-cols-2 gap-2.5">
              <Button variant="tonal" disabled={!canRate} className="px-2" onClick={() => setStars(ownReview?.stars ?? 5)}>
                {t(ownReview?.body ? 'games.rate.edit' : 'games.review.write')}
              </Button>
              <Button
                className="px-2"
                onClick={() => {
                  onClose()
                  navigate(`/games/${game}`)
                }}
              >
                {t('games.page')}
              </Button>
            </div>
          </div>
        </div>
      </div>
      <RateSheet
        game={game}
        stars={stars}
        mine={ownReview}
        onClose={() => setStars(null)}
        onSaved={(saved) => page && onPage({ ...page, ...saved })}
      />
    </>,
    host,
  )
}
