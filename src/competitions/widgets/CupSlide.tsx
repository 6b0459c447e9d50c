/*
 * Shows one cup as a card with its state, clock, leaders, top prize and a button. The cup and the
 * time come from the parent, while the user's entry and the known competitions come from two
 * stores. From these the card works out the status and the matches left, which decide what the
 * button says and does. Entering and playing are left to the parent: the card just calls onOpen or
 * onPlay with the cup.
 */
import { Check, Play, Users } from 'lucide-react'
import type { CSSProperties } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { cupStatus } from '#/core/rules/cups'
import { GAME_TINTS } from '#/games/platform/gameCatalogue'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { useCompetitions } from '../competitionsStore'
import { type Cup, cupMatchesLeft } from '../cups/cup'
import { cupLeaders } from '../cups/cupSchedule'
import { useCupStore } from '../cups/cupStore'
import { CupArt } from './CupArt'
import { CupLeaders } from './CupLeaders'
import { CupStatePill } from './CupStatePill'
import { cupNameKey, formatCupClock } from './cupWords'
import './widgets.css'

interface CupSlideProps {
  cup: Cup
  now: number
  index: number
  total: number
  onOpen: (cup: Cup) => void
  onPlay: (cup: Cup) => void
}

/** A cup's card. Tapping it opens the cup; while matches are left, its button starts the next one. */
export function CupSlide({ cup, now, index, total, onOpen, onPlay }: CupSlideProps) {
  const t = useT()
  const num = useNum()
  const status = cupStatus(cup, now)
  // Undefined until the user has entered this cup; both the "joined" mark and the button depend on
  // that.
  const entry = useCupStore(({ entries }) => entries[cup.id])
  // Taken without a selector, because cupLeaders gets the whole state. The card therefore renders
  // again at every change of that store.
  const known = useCompetitions()
  const leaders = cupLeaders(cup, known)
  const matchesLeft = entry ? cupMatchesLeft(cup, entry) : 0
  // Both conditions are needed: matches left over when the cup closes can't be played any more,
  // and someone who hasn't entered has 0 left.
  const canPlay = status === 'open' && matchesLeft > 0
  // The cast admits games that have no tint of their own; these get the brand colour.
  const tint = (GAME_TINTS as Record<string, string>)[cup.game] ?? 'var(--kv-brand)'
  const name = t(cupNameKey(cup.game, cup.kind))

  function openCup(): void {
    haptic('select')
    onOpen(cup)
  }

  // A button covers the whole card as a sibling of the content, since buttons can't be nested in
  // HTML. The content ignores pointer events, so taps on it reach that layer. The footer's button
  // is positioned and comes later, so it lies above the layer and gets its own taps.
  return (
    <article data-theme="dark" className="cup-slide flex flex-col" style={{ '--tint': tint } as CSSProperties}>
      <PlainButton
        aria-label={`${name} — ${t('tour.slide', { n: num(index + 1), total: num(total) })}`}
        className="absolute inset-0 rounded-[inherit]"
        onClick={openCup}
      />
      <div className="cup-slide-toy pointer-events-none">
        <CupArt game={cup.game} kind={cup.kind} size={104} />
      </div>
      <div className="pointer-events-none flex min-h-24 grow flex-col items-start gap-1 pe-26">
        <span className="flex flex-wrap gap-1.5">
          <CupStatePill status={status} />
          {entry && (
            <span className="tiny inline-flex items-center gap-1 font-medium">
              <Check size={14} aria-hidden="true" />
              {t('cup.joined')}
            </span>
          )}
        </span>
        <h3 className="h2">{name}</h3>
        <span className="small opacity-85">{formatCupClock(cup, now, num, t)}</span>
        <span className="small inline-flex items-center gap-1.5 opacity-85">
          <Users size={15} aria-hidden="true" />
          {t('cup.entrants', { n: num(cup.entrants) })}
        </span>
      </div>
      {/* The podium is as high as the text that replaces it, so that all cards have the same height. */}
      <section aria-label={t('cup.leaders')} className="pointer-events-none grid min-h-26 grid-cols-1 items-end py-2">
        {leaders.length ? <CupLeaders people={leaders} /> : <p className="small m-auto text-center opacity-85">{t('cup.leaders.none')}</p>}
      </section>
      <footer className="flex flex-wrap items-center justify-end gap-3 pt-1">
        <span className="pointer-events-none flex min-w-fit flex-1 flex-col">
          {cup.bands[0] && (
            <>
              <span className="tiny opacity-85">{t('cup.topPrize')}</span>
              <span className="h2 inline-flex items-center gap-1.5 tabular-nums">
                <CurrencySum currency="gem" value={cup.bands[0].gems} size={22} after />
              </span>
            </>
          )}
        </span>
        <CupButton status={status} canPlay={canPlay} left={matchesLeft} entered={!!entry} cup={cup} onOpen={openCup} onPlay={onPlay} />
      </footer>
    </article>
  )
}

interface CupButtonProps extends Pick<CupSlideProps, 'cup' | 'onPlay'> {
  status: ReturnType<typeof cupStatus>
  canPlay: boolean
  left: number
  entered: boolean
  onOpen: () => void
}

/**
 * Picks one of three roles: play the next match, enter an open cup, or just open its page. Playing
 * is checked first, so the rest deals with cups where no match can be started.
 */
function CupButton({ status, canPlay, left, entered, cup, onOpen, onPlay }: CupButtonProps) {
  const t = useT()
  const num = useNum()
  if (canPlay)
    return (
      <Button
        variant="primary"
        tone="gold"
        className="relative"
        icon={<Play size={16} aria-hidden="true" fill="currentColor" />}
        onClick={() => {
          haptic('medium')
          onPlay(cup)
        }}
      >
        {t('cup.mine.play', { n: num(left) })}
      </Button>
    )
  // True for an open cup without an entry. Someone who has entered and played all matches gets the
  // secondary button to the standings instead.
  const enters = status === 'open' && !entered
  // Even the button with the entry price only opens the cup; no coins are spent here. It is
  // disabled once the cup is done, but an upcoming cup or one being judged can still be opened.
  return (
    <Button
      variant={enters ? 'primary' : 'secondary'}
      tone={enters ? 'gold' : undefined}
      className="relative"
      disabled={status === 'done'}
      onClick={onOpen}
    >
      {enters ? (
        <>
          {t('cup.enter')}
          <span className="inline-flex items-center gap-1 tabular-nums">
            <CurrencySum currency="coin" value={cup.entryCoins} size={18} after />
          </span>
        </>
      ) : (
        t(status === 'upcoming' ? 'cup.enter.closed' : 'cup.board')
      )}
    </Button>
  )
}
