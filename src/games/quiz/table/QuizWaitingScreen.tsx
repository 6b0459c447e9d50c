/*
 * Follows the opponent's progress next to the user's finished run, or shows just the two players
 * if the match is void. What it says about the opponent is derived on each render from
 * `opponentRun`: the pips, the number answered and the question in play, so a new answer in the
 * match moves the display on by itself. `LastAnswer` is the part with state of its own: it
 * remembers the count it has already shown and announces an increase. The buttons start another
 * match, open the cup's page or quit.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { cupPath, hasCupGamesLeft } from '#/competitions/cups/useCupRematch'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { Identity } from '#/people/person'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { isAnswered, type PipMark, type QuizMatch } from '../rules/quizMatch'
import { QUESTIONS } from '../rules/quizRules'
import { useQuizStore } from '../store/quizStore'
import { hitsIn, markOf, myPips } from './pips'
import { QuizEmoteDock } from './QuizEmoteDock'
import { QuizAvatar, QuizPips, QuizSayBubble, useQuestionMark, useQuizSeconds } from './QuizPieces'
import type { QuizReactions, Utterances } from './useQuizReactions'

interface QuizWaitingScreenProps {
  match: QuizMatch
  /** No opponent came, or a player has left before the first question. The match doesn't count. */
  voided: boolean
  reactions: QuizReactions
}

/** The user has finished, and watches while the opponent is still playing. */
export function QuizWaitingScreen({ match, voided, reactions }: QuizWaitingScreenProps) {
  const t = useT()
  const num = useNum()
  const mark = useQuestionMark()
  const me = useMePerson()
  const { opponent, opponentRun, opponentLifelines, questionIds, id, live, phrases, cup } = match
  const navigate = useNavigate()
  const { start, quit } = useQuizStore()
  // Answers and question ids are matched by index. An answer whose result isn't known yet becomes
  // 'done' rather than 'hit' or 'wrong'.
  const opponentPips = opponentRun.map((answer, k) => markOf(questionIds[k]!, answer))
  // Also serves as the index of the question in play, which holds as long as the run is answered
  // in order. With 2 answered, index 2 is current and the label names question 3.
  const answered = opponentRun.filter(isAnswered).length
  // A 'miss' doesn't count as told, because it is known without any result. Until a real hit or
  // error is known, the score shows a question mark instead of a misleading 0.
  const isTold = opponentPips.some((pip) => pip === 'hit' || pip === 'wrong')
  // The latest lifeline used on the question in play. The optional access covers a question
  // without any, and the index past the end once everything is answered.
  const help = opponentLifelines[answered]?.at(-1)
  // `myPips` hides answers from later rounds. With `round` set to `QUESTIONS`, no index is later,
  // so the whole run is shown and an absent answer counts as a 'miss'. The match itself isn't
  // changed, because this passes a copy.
  const ownPips = myPips({ ...match, revealing: true, round: QUESTIONS })
  const place = answered < QUESTIONS ? t('quiz.watch.onQ', { n: num(answered + 1), total: num(QUESTIONS) }) : t('quiz.watch.done')
  return (
    <>
      <Scroller axis="y" className="min-h-0 flex-1">
        <div className="mx-auto flex min-h-full max-w-110 flex-col justify-center gap-5 px-4 pt-[calc(24px+var(--kv-safe-top))] pb-4 text-center">
          <header className="flex flex-col items-center gap-2">
            {!voided && live && (
              <span className="quiz-glass small inline-flex items-center gap-2 rounded-full px-3 py-1 font-bold">
                <i className="quiz-pulse size-2 rounded-full bg-live" />
                {t('quiz.live')}
              </span>
            )}
            <h1 className="font-bold text-[26px] leading-10">
              {t(!voided ? 'quiz.waiting.title' : live ? 'quiz.void.left' : 'quiz.void')}
            </h1>
            {!voided && <p className="max-w-72 text-ink-muted">{t('quiz.waiting.body')}</p>}
            {voided && live && <p className="max-w-72 text-ink-muted">{t('quiz.void.left.body')}</p>}
          </header>
          <div className="quiz-rise quiz-glass relative grid grid-cols-2 rounded-[28px] py-5">
            <Column
              side="me"
              person={me}
              name={t(voided ? 'quiz.you' : 'quiz.waiting.mine')}
              face={reactions.myFace}
              said={reactions.mine}
              bare={voided}
              pips={ownPips}
              score={ownPips.includes('done') ? mark : undefined}
              done={QUESTIONS}
              note={t('quiz.waiting.mineDone')}
            />
            <i aria-hidden="true" className="absolute inset-y-5 start-1/2 w-px bg-ink/15" />
            <Column
              side="them"
              person={opponent}
              said={reactions.theirs}
              bare={voided}
              pips={opponentPips}
              score={isTold ? undefined : <span className="quiz-pulse">{mark}</span>}
              done={answered}
              note={live || answered > 0 ? place : t('quiz.watch.before')}
              badge={help && answered < QUESTIONS ? t(`quiz.line.${help}` as 'quiz.line.time') : undefined}
            >
              <LastAnswer match={match} marks={opponentPips} answered={answered} />
            </Column>
          </div>
          {!voided && id !== null && live && <QuizEmoteDock phrases={phrases} onSend={reactions.send} onSay={reactions.say} />}
          {!voided && <p className="small text-ink-muted">{t('quiz.waiting.free')}</p>}
        </div>
      </Scroller>
      <footer className="mx-auto flex w-full max-w-110 gap-2.5 px-4 pb-[calc(18px+var(--kv-safe-bottom))]">
        <Button
          variant="primary"
          size="lg"
          className="min-w-0 flex-[1.3] px-3"
          onClick={() => {
            haptic('medium')
            // Outside a cup, or with cup games left, the next match starts directly and without
            // `quit`. Otherwise the match is quit first and the cup's page opened.
            if (!cup || hasCupGamesLeft(cup)) return start(null, { cup })
            quit()
            navigate(cupPath(cup))
          }}
        >
          {t('quiz.again')}
        </Button>
        <Button size="lg" className="min-w-0 flex-1 px-3" onClick={quit}>
          {t('quiz.back')}
        </Button>
      </footer>
    </>
  )
}

/** Briefly shows that the opponent has given another answer, and its result. */
function LastAnswer({ match, marks, answered }: { match: QuizMatch; marks: readonly PipMark[]; answered: number }) {
  const t = useT()
  const seconds = useQuizSeconds()
  // Starts at the current count, so answers given before this screen appeared aren't announced.
  const [seen, setSeen] = useState(answered)
  // If 3 were answered at first, the fourth makes this true. After 2.3 seconds `seen` becomes 4
  // and the chip goes away.
  const isNew = answered > seen
  useEffect(() => {
    if (!isNew) return
    // Passes the count on to `setSeen`. If another answer arrives first, the cleanup cancels this
    // timer and the new answer gets its full 2.3 seconds; its changed `key` also mounts the chip
    // afresh.
    const timer = setTimeout(setSeen, 2300, answered)
    return () => clearTimeout(timer)
  }, [isNew, answered])
  if (!isNew) return null
  // A new answer implies at least one answered entry, so the index can't be -1 and the assertion
  // below holds.
  const at = match.opponentRun.findLastIndex(isAnswered)
  const { ms } = match.opponentRun[at]!
  // Only 'hit' and 'wrong' have a sign. For 'done' and 'miss' this is undefined, and the chip just
  // says that an answer was given. A sign whose `ms` is 0 appears without a time.
  const sign = { hit: '✓', wrong: '✕' }[marks[at] as string]
  return (
    <b key={answered} className="quiz-chip passes tiny -top-3 absolute z-1 rounded-full bg-white px-2.5 py-1 text-[#2b1560] shadow-elev-2">
      {sign ? `${sign} ${ms > 0 ? seconds(ms) : ''}` : t('quiz.watch.answered')}
    </b>
  )
}

interface ColumnProps {
  side: 'me' | 'them'
  person: Identity
  name?: string
  face?: QuizReactions['myFace']
  said: Utterances
  pips: readonly PipMark[]
  /** Replaces the number of right answers. */
  score?: ReactNode
  /**
   * How many questions are finished; it moves the bar but doesn't affect the score.
   */
  done: number
  note: string
  badge?: string
  /** Shows only the face and the name, because nothing was played. */
  bare: boolean
  /**
   * Rendered inside the column's positioned box, which is what the absolutely placed `LastAnswer`
   * chip aligns to.
   */
  children?: ReactNode
}

/**
 * The bar is full width and shifted out of its clipped track: by -100% with nothing done, -50% at
 * half and 0 at the end. A `score` of undefined falls back to the number of hits in `pips`.
 */
function Column({ side, person, name, face, said, pips, score, done, note, badge, bare, children }: ColumnProps) {
  const num = useNum()
  return (
    <div className={cn('relative flex min-w-0 flex-col items-center gap-2 px-3', side === 'me' ? 'is-me' : 'is-them')}>
      {children}
      <QuizSayBubble said={said.said} end={side === 'them'} />
      <QuizAvatar person={person} size={72} face={face} said={said} />
      <PersonName person={name ? { ...person, name } : person} className="h3 mt-1" />
      {!bare && (
        <>
          <span className="quiz-score">{score ?? num(hitsIn(pips))}</span>
          <QuizPips pips={pips} />
          <span className="h-1.5 w-full overflow-hidden rounded-full bg-ink/15">
            <i
              className="block h-full rounded-full bg-(--c) transition-transform duration-400"
              style={{ transform: `translateX(calc(${(done / QUESTIONS - 1) * 100}% * var(--kv-mirror)))` }}
            />
          </span>
          <span className="small text-ink-muted">{note}</span>
        </>
      )}
      {badge && <span className="tiny rounded-full bg-gold-soft px-2 py-0.5 font-bold text-gold">{badge}</span>}
    </div>
  )
}
