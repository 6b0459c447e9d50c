/*
 * Shows how a quiz match ended for the user, or a waiting screen for as long as no outcome is
 * known. The outcome is derived from the match on each render, so a result arriving in the match
 * is enough to switch screens. The reactions are created above that switch and handed to whichever
 * screen is showing. The result screen turns both players' answers into one `Runs` value, which
 * feeds the score, the race and the review sheet. Leaving goes through `quit` of the quiz store,
 * and links to other pages call it before they navigate.
 */
import { ClipboardList, SmilePlus, X } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { syncCup } from '#/competitions/competitionApi'
import { useCupStore } from '#/competitions/cups/cupStore'
import { cupPath, hasCupGamesLeft } from '#/competitions/cups/useCupRematch'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { kindOf } from '#/core/rules/styleCatalogue'
import { playSfx } from '#/core/sound/sfx'
import type { Identity } from '#/people/person'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { useMyStyle } from '#/rewards/style/styleStore'
import { TOY_ART } from '#/rewards/toys'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { useBackClose } from '#/ui/navigation/backStack'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { EndScreen } from '../../platform/end/EndScreen'
import { useRematch } from '../../platform/lobby/useRematch'
import { unwatchMatchChannel, watchMatchChannel } from '../../platform/match/transport'
import { hasOpponentLeft, ownResult, type QuizMatch } from '../rules/quizMatch'
import { type Outcome, quizOutcome, tallyRun } from '../rules/quizRules'
import { useQuizStore } from '../store/quizStore'
import { QuizEmoteDock } from './QuizEmoteDock'
import { QuizAvatar, QuizSayBubble } from './QuizPieces'
import { marksOf, QuizRace, type Runs } from './QuizRace'
import { QuizReviewSheet } from './QuizReviewSheet'
import { QuizWaitingScreen } from './QuizWaitingScreen'
import { type QuizReactions, type Utterances, useQuizReactions } from './useQuizReactions'

/** The outcome for the user; null while it is unknown. */
function outcomeOf(match: QuizMatch): Outcome | null {
  const { id, questionIds, mine, assisted, opponentRun, result } = match
  // A match with an id is never scored from the answers held here. Until `ownResult` yields an
  // outcome this stays null, and a void result gives null as well, so both cases lead to the
  // waiting screen.
  if (id !== null) return result?.void ? null : (ownResult(match)?.outcome ?? null)
  // Without an id, both runs are tallied on the spot. The user's tally also takes `assisted`,
  // while the opponent's is made without it.
  return quizOutcome(tallyRun(questionIds, mine, assisted), tallyRun(questionIds, opponentRun))
}

export function QuizResultScreen({ match }: { match: QuizMatch }) {
  const reactions = useQuizReactions(match)
  const outcome = outcomeOf(match)
  // Reads the store at the moment of going back, so this component needn't subscribe to it. Like
  // the other hooks, it must stay above the early return below.
  useBackClose(true, () => useQuizStore.getState().quit())
  // A null outcome has two causes, and `voided` tells them apart. A result that hasn't arrived yet
  // gives false here, which means that the opponent is still awaited.
  if (!outcome) return <QuizWaitingScreen match={match} voided={match.result?.void === true} reactions={reactions} />
  return <Result match={match} outcome={outcome} reactions={reactions} />
}

/**
 * Each pair is the haptic first, then the sound; the effect in `Result` unpacks them in that
 * order. `as const` keeps the pairs as tuples of literal names.
 */
const FEEDBACK = { win: ['success', 'win'], draw: ['match', 'match'], lose: ['light', 'lose'] } as const

interface ResultProps {
  match: QuizMatch
  outcome: Outcome
  reactions: QuizReactions
}

function Result({ match, outcome, reactions }: ResultProps) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const me = useMePerson()
  const look = useMyStyle()
  // `earned` can be missing, in which case neither coins nor XP are passed to the end screen. Zero
  // XP is left out too.
  const { earned, start, quit } = useQuizStore()
  const [review, setReview] = useState(false)
  const { id, live, opponent, questionIds, mine, opponentRun, assisted, cup } = match
  // The opponent is offered for a rematch only if the match was live, has an id, and the
  // opponent's own id is above zero. A match without an id therefore passes an empty list.
  const rematch = useRematch({
    game: 'quiz',
    match: id,
    // An opponent who played at another time isn't available now.
    others: live && id !== null && opponent.id > 0 ? [opponent] : [],
    cup,
    // A new match stays in the same cup. Once that cup has no games left, this opens the cup's
    // page instead of starting one. `leaveTo` is declared further down, but function declarations
    // are hoisted.
    findOpponent: () => (cup && !hasCupGamesLeft(cup) ? leaveTo(cupPath(cup)) : start(null, { cup })),
  })
  // Needed here for the number of assisted answers in the `line` text. The outcome comes from the
  // prop and isn't worked out again.
  const tally = tallyRun(questionIds, mine, assisted)
  // Both lists of marks are built from the same `questionIds`. The review sheet reads the ids and
  // both lists with one index, so their order and length have to agree.
  const runs: Runs = { me, them: opponent, questionIds, mine: marksOf(questionIds, mine), theirs: marksOf(questionIds, opponentRun) }

  // Runs on mount and again only if the outcome changes, so later renders, for example when
  // `earned` changes, don't repeat the vibration and the sound.
  useEffect(() => {
    const [feel, sound] = FEEDBACK[outcome]
    haptic(feel)
    playSfx(sound)
  }, [outcome])

  // The cup line, an author in the review sheet and a rematch without cup games left all leave
  // through here, so none of them navigates without calling `quit` first.
  function leaveTo(path: string): void {
    haptic('select')
    quit()
    navigate(path)
  }

  return (
    <>
      <EndScreen
        outcome={outcome}
        word={t(`quiz.${outcome}`)}
        hero={<Versus runs={runs} outcome={outcome} reactions={reactions} crown={kindOf(look.victory) === 'crown'} />}
        line={
          outcome === 'win' && hasOpponentLeft(match)
            ? t('game.match.theyLeft', { name: opponent.name })
            : tally.assisted > 0 && t('quiz.assisted', { n: num(tally.assisted) })
        }
        coins={earned?.coins}
        xp={earned?.xp ? { before: earned.xpBefore, gained: earned.xp } : undefined}
        buttons={{ ...rematch, leave: { label: t('quiz.back.short'), onClick: quit } }}
        after={
          <>
            <Card className="rounded-[26px] p-4">
              <QuizRace {...runs} />
              {/* The server doesn't send the questions of a match that was played on another phone or before a restart. */}
              {questionIds.some(Boolean) && (
                <Button variant="tonal" block className="mt-3" icon={<ClipboardList size={18} />} onClick={() => setReview(true)}>
                  {t('quiz.review.title')}
                </Button>
              )}
            </Card>
            {outcome === 'win' && earned?.coins === 0 && <p className="small text-center text-ink-muted">{t('game.match.nopay')}</p>}
            {cup && <CupLine cup={cup} match={id} onOpen={() => leaveTo(cupPath(cup))} />}
            <AdSlot slot="game.result" />
          </>
        }
      />
      <div className="quiz-corners pointer-events-none fixed inset-x-0 top-0 z-50 mx-auto flex max-w-120 items-start justify-between px-3.5 pt-[calc(10px+var(--kv-safe-top))] *:pointer-events-auto">
        <HeaderButton round label={t('quiz.back')} icon={<X size={22} />} className="order-last" onClick={quit} />
        <LastWords match={match} reactions={reactions} />
      </div>
      <QuizReviewSheet open={review} onClose={() => setReview(false)} runs={runs} onAuthor={(id) => leaveTo(`/u/${id}`)} />
    </>
  )
}

/** Both faces with the score between them. A player who hasn't lost is in front. */
function Versus({ runs, outcome, reactions, crown }: { runs: Runs; outcome: Outcome; reactions: QuizReactions; crown: boolean }) {
  const t = useT()
  const num = useNum()
  const { me, them, mine, theirs } = runs
  // Counts the marks whose `ok` is true. Wrong answers (false) and missing ones (null) both add
  // nothing: true, null, false, true gives 2.
  const scoreOf = (marks: Runs['mine']) => num(marks.filter(({ ok }) => ok).length)
  return (
    // Leaves room for the buttons in the upper corners.
    <div className="relative grid w-full min-w-80 grid-cols-[1fr_auto_1fr] items-end gap-3 pt-[calc(2rem/var(--drawn,1))]">
      <Column side="me" person={me} name={t('quiz.you')} ahead={outcome !== 'lose'} said={reactions.mine} face={reactions.myFace}>
        {outcome === 'win' && (
          <img src={TOY_ART[crown ? 'crown' : 'trophy']} alt="" width={84} height={84} className="-mb-3.5 relative z-1 object-contain" />
        )}
      </Column>
      <b className="mb-8 flex items-center gap-2 text-[44px] leading-none">
        <span className="text-(--quiz-me)">{scoreOf(mine)}</span>
        <span className="opacity-50">:</span>
        <span className="text-(--quiz-them)">{scoreOf(theirs)}</span>
      </b>
      <Column side="them" person={them} ahead={outcome !== 'win'} said={reactions.theirs} />
    </div>
  )
}

interface ColumnProps {
  side: 'me' | 'them'
  person: Identity
  /**
   * Replaces the name in the label, on a copy of the person. The avatar still gets the person
   * unchanged.
   */
  name?: string
  /**
   * True for both players in a draw, so both avatars have size 92 at full opacity. After a win,
   * the opponent's has size 70 and the column is dimmed.
   */
  ahead: boolean
  said: Utterances
  face?: QuizReactions['myFace']
  children?: ReactNode
}

const Column = ({ side, person, name, ahead, said, face, children }: ColumnProps) => (
  <div className={cn('relative flex min-w-0 flex-col items-center', side === 'me' ? 'is-me' : 'is-them', !ahead && 'opacity-70')}>
    <QuizSayBubble said={said.said} end={side === 'them'} />
    {children}
    <QuizAvatar person={person} size={ahead ? 92 : 70} face={face} said={said} />
    <PersonName person={name ? { ...person, name } : person} className="quiz-name h3 mt-2.5" />
  </div>
)

/** The points that the match has earned in its cup. */
function CupLine({ cup, match, onOpen }: { cup: string; match: number | null; onOpen: () => void }) {
  const t = useT()
  const num = useNum()
  // Undefined until the store has an entry for this cup.
  const matches = useCupStore(({ entries }) => entries[cup]?.matches)
  // A match without an id passes `false` instead of a loader, so `syncCup` isn't called for it.
  useLoad(match !== null && (() => syncCup(cup)), [cup])
  // The cup's entries keep match ids as strings, so the number is converted before the strict
  // comparison: 42 has to become '42' to be found. Without an id there is nothing to look up, and
  // the last entry of the list is taken.
  const cupMatch = match === null ? matches?.at(-1) : matches?.find(({ id }) => id === String(match))
  // Shows nothing until the store knows this match, so the line can appear some time after the
  // rest of the screen.
  if (!matches || !cupMatch) return null
  return (
    <PlainButton className="flex items-center gap-3 rounded-[24px] bg-surface px-4 py-3 text-start shadow-elev-1" onClick={onOpen}>
      <img src={TOY_ART.trophy} alt="" width={44} height={44} className="object-contain" />
      <span>
        <b className="h3 block">{t('cup.result.points', { n: num(cupMatch.points) })}</b>
        <span className="small text-ink-muted">
          {cupMatch.flags.includes('away') ? t('cup.result.away') : t('cup.result.sub', { n: num(matches.length) })}
        </span>
      </span>
    </PlainButton>
  )
}

/**
 * After 85 seconds the controls for sending disappear. The channel stays watched until the effect
 * below is cleaned up.
 */
const LAST_WORDS_MS = 85_000
/**
 * Sending a face leaves the dock open for another 0.9 seconds, whereas a phrase closes it at once.
 */
const FACE_STAYS_MS = 900

/** For a short time after the match, the players can still send each other messages. */
function LastWords({ match: { id, live, phrases }, reactions }: { match: QuizMatch; reactions: QuizReactions }) {
  const t = useT()
  const [over, setOver] = useState(false)
  const [open, setOpen] = useState(false)
  // Messages need a live match with an id. Because this is a constant, TypeScript also knows that
  // `id` isn't null after the check in the effect.
  const isHere = live && id !== null
  // Pairs each watch with an unwatch for the same id, on unmount as well as when the match
  // changes. The timer is cleared along with it, so it can't hide the controls of a following
  // match.
  useEffect(() => {
    if (!isHere) return
    watchMatchChannel(id)
    // The third argument is handed to the callback, so this calls `setOver(true)`.
    const timer = setTimeout(setOver, LAST_WORDS_MS, true)
    return () => {
      clearTimeout(timer)
      unwatchMatchChannel(id)
    }
  }, [isHere, id])
  if (!isHere || over) return null
  if (!open) return <HeaderButton round label={t('quiz.reactions')} icon={<SmilePlus size={22} />} onClick={() => setOpen(true)} />
  return (
    <div className="me-2 min-w-0 flex-1">
      <QuizEmoteDock
        phrases={phrases}
        onSend={(face, from) => {
          reactions.send(face, from)
          setTimeout(setOpen, FACE_STAYS_MS, false)
        }}
        onSay={(phrase) => {
          reactions.say(phrase)
          setOpen(false)
        }}
      />
    </div>
  )
}
