/*
 * Renders the screen between opening the quiz and its first question. The quiz store drives it:
 * `search` describes the hunt for an opponent, `match` appears once one is found, and `phase`
 * turns to `ready` after a short hold. Three effects set timers that depend on these values: one
 * ends the hold, one reports the user as ready when the time runs out, and one lets an opponent
 * without a server match send a greeting. The level cards, the countdown and the facts below only
 * display what they are given.
 */
import { X } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { FOUND_HOLD_MS, QUESTION_MS, READY_SECONDS, REEL_SPIN_MS } from '#/core/rules/quizTiming'
import { playSfx } from '#/core/sound/sfx'
import { REACTIONS } from '#/games/platform/reactions/gameReactions'
import { offerNotifications } from '#/notifications/askPermission'
import type { Identity } from '#/people/person'
import { levelOf, TOP_LEVEL, useProgressStore } from '#/rewards/level/progressStore'
import { useBalances } from '#/rewards/walletStore'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useBackClose } from '#/ui/navigation/backStack'
import { OpponentReel } from '../../platform/match/OpponentReel'
import { ReelFrame } from '../../platform/match/ReelFrame'
import { FacesBar } from '../../platform/reactions/FacesBar'
import { FacesShop } from '../../platform/reactions/FacesShop'
import { GameHeaderCard } from '../../platform/reviews/GameHeaderCard'
import { EntranceBurst } from '../../platform/style/EntranceBurst'
import { isForFun } from '../rules/quizMatch'
import { QUESTIONS, QUIZ_COINS } from '../rules/quizRules'
import { useQuizStore } from '../store/quizStore'
import { opponentLevel } from '../table/opponentLevel'
import { QuizAvatar, useQuestionMark } from '../table/QuizPieces'
import { QuizReadyButton } from '../table/QuizReadyButton'
import { useQuizReactions } from '../table/useQuizReactions'

/**
 * Counted from the start of the ready phase. If that phase ends sooner, the timer is cleared and
 * no greeting appears.
 */
const BOT_REACTS_MS = 700

/** Where an opponent is found and both players get ready. */
export function QuizLobby() {
  const t = useT()
  const num = useNum()
  const me = useMePerson()
  const { phase, match, search, opponentFound, setReady, quit, cancelSearch } = useQuizStore()
  const gems = useBalances().gem
  // A lost connection matters only while searching. Once there is a match, the status line goes on
  // to describe the match instead.
  const isCut = useReachability((line) => line.isUnreachable) && !match
  const [shop, setShop] = useState(false)
  // Gets null during the search. `mine` shows at the user's own picture at any time, `theirs` only
  // after the reel has given way to the opponent's picture.
  const reactions = useQuizReactions(match)
  const isReady = phase === 'ready'
  const left = useCountdown(isReady)
  // Going back runs the same `quit` as the close button in the header.
  useBackClose(true, quit)

  // The opponent is known here, but the phase hasn't moved on, so the reel is still shown. The
  // effect depends on this boolean and not on `match`, so a new match object during the hold
  // doesn't restart the timer.
  const isFound = phase === 'lobby' && match !== null
  useEffect(() => {
    if (!isFound) return
    const timer = setTimeout(() => {
      playSfx('match')
      haptic('match')
      opponentFound()
    }, FOUND_HOLD_MS)
    // Leaving during the hold cancels the sound, the vibration and the step to the next phase
    // together.
    return () => clearTimeout(timer)
  }, [isFound, opponentFound])

  useEffect(() => {
    if (!isReady) return
    // The last argument of `setTimeout` is passed on, so this calls `setReady(true)`, while a
    // press of the button calls `setReady()` without a value. The constant is in seconds, hence
    // the factor.
    const timer = setTimeout(setReady, READY_SECONDS * 1000, true)
    return () => clearTimeout(timer)
  }, [isReady, setReady])

  // Picks a greeting that stays the same across renders. `||` also skips a zero: with 0 ms in the
  // first round and code 4127, luck is 4127, and a list of 6 reactions would give index 5.
  const luck = match?.opponentRun[0]?.ms || match?.code || 0
  // As an effect event it reads the current `luck` and `reactions` without being a dependency, so
  // a render within the delay doesn't start the wait again.
  const showGreeting = useEffectEvent(() => reactions.receive(REACTIONS[luck % REACTIONS.length]!))
  // Compares with null strictly: without a match the expression is undefined, which must not count
  // as a bot.
  const isBotReady = isReady && match?.id === null
  useEffect(() => {
    if (!isBotReady) return
    const timer = setTimeout(() => showGreeting(), BOT_REACTS_MS)
    return () => clearTimeout(timer)
  }, [isBotReady])

  // Has to stay below all hooks, because React needs them to run in the same order in every
  // render.
  if (!match && !search) return null
  const parked = search?.parked === true
  const forFun = match !== null && isForFun(match)
  // The first case that applies wins. A lost connection hides the parked message, and a match for
  // fun is announced even while the reel spins. The opponent's name waits for the ready phase, so
  // the text doesn't give it away before the reel has finished.
  const status = isCut
    ? t('lobby.search.cutOff')
    : parked
      ? t('quiz.queue.parked')
      : forFun
        ? t('quiz.lobby.forFun')
        : match && isReady
          ? t('quiz.lobby.found', { name: match.opponent.name })
          : t(!match && search?.calling ? 'quiz.queue.calling' : 'quiz.lobby.searching')
  return (
    <>
      <header className="flex items-center justify-between px-4 pt-[calc(10px+var(--kv-safe-top))]">
        <HeaderButton round label={t('common.close')} icon={<X size={22} />} onClick={quit} />
        <span className="quiz-glass h3 inline-flex min-h-10 items-center gap-2 rounded-full px-3.5">
          <CurrencySum currency="gem" value={gems} size={20} />
        </span>
      </header>
      <Scroller axis="y" fade={false} className="min-h-0 flex-1">
        <div className="mx-auto flex min-h-full max-w-110 flex-col items-center justify-evenly gap-3 px-4 py-2 text-center">
          <div>
            <h1 className="font-bold text-[30px] leading-10">{t('game.quiz')}</h1>
            <p className="text-ink-muted">{t('quiz.lobby.tagline')}</p>
            {/* The card leads to another page, and leaving this one would drop the opponent. */}
            <div className="mt-1 h-6">{!match && <GameHeaderCard game="quiz" />}</div>
          </div>
          <div className="flex w-full items-center justify-around">
            <span className="is-me">
              <ReelFrame>
                <QuizAvatar person={me} size={108} face={reactions.myFace} said={reactions.mine}>
                  <EntranceBurst style={me.style} />
                </QuizAvatar>
              </ReelFrame>
            </span>
            <b dir="ltr" className="quiz-vs">
              VS
            </b>
            {match && isReady ? (
              <span className="is-them">
                <ReelFrame>
                  <QuizAvatar person={match.opponent} size={108} said={reactions.theirs}>
                    <EntranceBurst style={match.opponent.style} />
                  </QuizAvatar>
                </ReelFrame>
              </span>
            ) : (
              <OpponentReel
                opponent={match?.opponent ?? null}
                seed={match?.code ?? 0}
                spinMs={REEL_SPIN_MS}
                waiting={!match}
                halted={parked}
              />
            )}
          </div>
          <div className="grid w-full grid-cols-2 gap-2">
            <OwnLevelCard me={me} />
            {match && isReady ? (
              <LevelCard person={match.opponent} badge={<LevelBadge level={opponentLevel(match.opponent)} size={34} />} />
            ) : (
              <LevelCard name={t('quiz.lobby.opponent')} badge={<Unknown />} />
            )}
          </div>
          <p role="status" className="wrap-anywhere min-h-6 text-balance">
            {status}
          </p>
          <div className="grid w-full auto-cols-fr grid-flow-col gap-2">
            <Fact value={num(QUESTIONS)} label={t('quiz.lobby.questions')} />
            <Fact value={t('quiz.lobby.seconds', { n: num(QUESTION_MS / 1000) })} label={t('quiz.lobby.perQuestion')} />
            {!forFun && <Fact value={<CurrencySum currency="coin" value={QUIZ_COINS.win} size={20} />} label={t('quiz.lobby.prize')} />}
          </div>
        </div>
      </Scroller>
      <footer className="quiz-foot mx-auto flex w-full max-w-110 flex-col gap-3 px-4 pb-[calc(18px+var(--kv-safe-bottom))]">
        <div className="quiz-glass rounded-[22px] px-2 py-1">
          <FacesBar onSend={reactions.send} onShop={() => setShop(true)} entrance />
        </div>
        {parked ? (
          <div className="flex gap-2.5">
            <Button
              variant="primary"
              size="lg"
              className="min-w-0 flex-1"
              onClick={() => {
                // Leaves the lobby first and then asks about notifications, without waiting for
                // the reply. The button beside it calls `cancelSearch` instead.
                quit()
                // The invitation to the match comes as a notification.
                void offerNotifications('held-place')
              }}
            >
              {t('quiz.queue.keep')}
            </Button>
            <Button size="lg" className="min-w-0 flex-1" onClick={cancelSearch}>
              {t('quiz.queue.cancel')}
            </Button>
          </div>
        ) : (
          <QuizReadyButton searching={!isReady} until={search?.until} left={left} onReady={() => setReady()} />
        )}
      </footer>
      <FacesShop open={shop} onClose={() => setShop(false)} />
    </>
  )
}

/** The seconds until the match begins automatically. Stops at 1. */
function useCountdown(runs: boolean): number {
  const [left, setLeft] = useState(READY_SECONDS)
  useEffect(() => {
    if (!runs) return
    // Only feeds the display; the timeout in `QuizLobby` is what makes the user ready. The updater
    // form avoids a dependency on `left`. From 3 the values are 2, 1 and then 1 again.
    const timer = setInterval(() => setLeft((before) => Math.max(1, before - 1)), 1000)
    return () => {
      clearInterval(timer)
      // Resets when the phase ends, so that the next countdown starts with the full number.
      setLeft(READY_SECONDS)
    }
  }, [runs])
  return left
}

function OwnLevelCard({ me }: { me: Identity }) {
  // Selects just `xp`, so other changes in the progress store don't render this card again.
  const { level, into, need } = levelOf(useProgressStore(({ xp }) => xp))
  return <LevelCard person={me} badge={<LevelBadge level={level} size={34} />} progress={[into, need]} isTop={level === TOP_LEVEL} />
}

/**
 * A component rather than a constant element, because the question mark comes from a hook.
 */
const Unknown = () => (
  <span className="grid size-8.5 place-items-center rounded-xl bg-fill font-bold text-ink-muted">{useQuestionMark()}</span>
)

/**
 * Used in three ways: the user's card has `person` and `progress`, a known opponent has only
 * `person`, and an unknown one has only `name`.
 */
interface LevelCardProps {
  badge: ReactNode
  /** The player; missing while the opponent isn't known. */
  person?: Identity
  /**
   * Shown only if `person` is missing.
   */
  name?: string
  /** The experience within the level, and how much the level takes. */
  progress?: readonly [into: number, need: number]
  /**
   * Replaces the numbers with a text, which then follows the direction of the page instead of
   * being forced left to right. The bar still uses `progress`.
   */
  isTop?: boolean
}

function LevelCard({ badge, person, name, progress, isTop = false }: LevelCardProps) {
  const t = useT()
  const num = useNum()
  const mark = useQuestionMark()
  // Without progress the bar is empty, and the 1 avoids a division by zero. The bar is full width
  // and is shifted out of its frame: 30 of 120 gives (0.25 - 1) * 100 = -75%, which leaves a
  // quarter visible. More than `need` is capped at a full bar.
  const [into, need] = progress ?? [0, 1]
  return (
    <div className="quiz-glass flex min-w-0 items-center gap-2.5 rounded-[22px] px-3 py-2.5 text-start">
      {badge}
      <span className="min-w-0 flex-1">
        {person ? <PersonName person={person} className="h3 w-full" /> : <b className="h3 block truncate">{name}</b>}
        <bdi dir={isTop ? undefined : 'ltr'} className="tiny block text-ink-muted tabular-nums">
          {isTop ? t('level.top') : progress ? `${num(into)} / ${num(need)}` : `${mark} / ${mark}${mark}`}
        </bdi>
        <span className="mt-1 block h-1 overflow-hidden rounded-full bg-ink/15">
          <i
            className="block h-full rounded-full bg-brand"
            style={{ transform: `translateX(calc(${(Math.min(1, into / need) - 1) * 100}% * var(--kv-mirror)))` }}
          />
        </span>
      </span>
    </div>
  )
}

/**
 * `value` may be an element, because the prize is drawn with its currency. The grid around these
 * tiles gives them equal columns, so two fill the row as well as three when the prize is left out.
 */
const Fact = ({ value, label }: { value: ReactNode; label: string }) => (
  <div className="quiz-glass min-w-0 rounded-[20px] px-1 py-2.5">
    <b className="h2 flex items-center justify-center gap-1.5">{value}</b>
    <span className="tiny block text-ink-muted">{label}</span>
  </div>
)
