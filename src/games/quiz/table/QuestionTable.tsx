/*
 * Draws the open question of a match: a header, a card on a pile, a clock and a hidden text for
 * screen readers. What it shows of the match comes from the `match` prop, and a tap goes back
 * through `answer` in the store, which leads to a new prop. The round is the key of both the card
 * and the clock, so a new round mounts fresh ones while `AnimatePresence` still plays the old card
 * out. For that time two cards are in the page, and the leaving one is inert.
 */
import { BookOpen, Check, CircleHelp, FlaskConical, Globe, Landmark, type LucideIcon, Palette, Shapes, Trophy, X } from 'lucide-react'
import { type RefObject, useLayoutEffect, useRef } from 'react'
import { useSecondsUntil } from '#/core/clock/useNow'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { QUESTION_MS } from '#/core/rules/quizTiming'
import { clamp } from '#/lib/clamp'
import { AnimatePresence, usePresenceContext } from '#/ui/kit/animation/AnimatePresence'
import { motion } from '#/ui/kit/animation/motion'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { questionById } from '../rules/questionCache'
import { isRightNow, type QuizMatch, revealTime } from '../rules/quizMatch'
import { QUESTIONS } from '../rules/quizRules'
import { useQuizStore } from '../store/quizStore'

/** The icon of each subject, and the picture on its card. */
const SUBJECTS: Record<string, [Icon: LucideIcon, toy: string]> = {
  Geography: [Globe, '/gifts/globe.webp'],
  History: [Landmark, '/gifts/persepolis.webp'],
  Literature: [BookOpen, '/gifts/hafez.webp'],
  Science: [FlaskConical, '/gifts/telescope.webp'],
  Sport: [Trophy, '/gifts/football.webp'],
  Art: [Palette, '/gifts/tar.webp'],
  General: [Shapes, '/toys/quiz.webp'],
}
/**
 * Used for a category whose English name isn't a key of `SUBJECTS`.
 */
const OTHER = [CircleHelp, '/toys/quiz.webp'] as const

/**
 * A card rises into place from below and leaves upwards while it shrinks.
 */
const CARD = { in: { y: 26, scale: 0.94, opacity: 0 }, rest: { y: 0, scale: 1, opacity: 1 }, out: { y: -44, scale: 0.8, opacity: 0 } }

/** The current question, on top of a pile of the next ones. */
export function QuestionTable({ match }: { match: QuizMatch }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const still = useReducedMotion()
  const { round, questionIds } = match
  // The round must be a valid index of `questionIds`, since nothing here handles a missing id.
  const id = questionIds[round]!
  const { category } = questionById(id)
  // Wraps the leaving card as well as the new one, so that `useKeptFocus` can search for the new
  // card's buttons in it.
  const cards = useRef<HTMLDivElement>(null)
  useKeptFocus(cards, round)
  // Looks up the English name, whatever language is displayed, because the keys of `SUBJECTS` are
  // English.
  const [Icon] = SUBJECTS[category.en] ?? OTHER
  // The number of questions after this one. With 2 or more, both cards underneath are visible,
  // with 1 only the upper one, and on the last question neither.
  const left = QUESTIONS - round - 1
  return (
    <section className="quiz-question mx-auto flex w-full max-w-120 flex-1 flex-col px-4.5 pt-3">
      <div className="flex items-center justify-between font-bold">
        <span className="flex max-w-1/3 items-center gap-1.5">
          <Icon size={18} aria-hidden="true" className="shrink-0" />
          <span className="truncate">{pick(category)}</span>
        </span>
        <span>
          {t('quiz.round.word')}{' '}
          <bdi dir="ltr">
            {num(round + 1)}
            <span className="opacity-60"> / {num(QUESTIONS)}</span>
          </bdi>
        </span>
      </div>
      <div ref={cards} className="relative mt-6 grid max-h-110 min-h-min flex-1">
        <span aria-hidden="true" className="quiz-under rotate-[2.6deg] brightness-85" style={{ opacity: left > 1 ? 1 : 0 }} />
        <span aria-hidden="true" className="quiz-under -rotate-[1.8deg] brightness-95" style={{ opacity: left > 0 ? 1 : 0 }} />
        <AnimatePresence initial={false}>
          <motion.article
            key={round}
            className="quiz-card"
            initial={still ? false : CARD.in}
            animate={CARD.rest}
            exit={still ? { opacity: 0, transition: { duration: 0 } } : CARD.out}
            transition={{ duration: 0.32, ease: EASE_KV }}
          >
            <Question match={match} id={id} />
          </motion.article>
        </AnimatePresence>
        <QuizClock key={round} match={match} />
      </div>
      <Spoken match={match} id={id} />
    </section>
  )
}

/** Moves the focus to the answers of the next question if the user has answered by keyboard. */
function useKeptFocus(cards: RefObject<HTMLElement | null>, round: number): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each question
  useLayoutEffect(() => {
    // The old card is already inert when the round changes, so focus inside an inert element means
    // that the user was on its buttons. Focus anywhere else is left alone. A layout effect runs
    // before the browser paints, while the focus can still be found there.
    if (!document.activeElement?.closest('[inert]')) return
    // Finds the first remaining answer of the new card, because removed choices are spans and not
    // buttons. The selector needs `inert` to be on the direct parent of `.quiz-answers`: with
    // another element between them, it would also match the leaving card.
    cards.current!.querySelector<HTMLElement>(':not([inert]) > .quiz-answers > button')?.focus({ preventScroll: true })
  }, [cards, round])
}

/** The text for screen readers: the question, and the result of the answer. */
function Spoken({ match, id }: { match: QuizMatch; id: string }) {
  // This element has no key, so it stays in the page from round to round and only its text
  // changes, which is what a status region announces.
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const { text, choices, answer } = questionById(id)
  const { revealing, mine, round } = match
  // Undefined if `answer` isn't an index of `choices`. The question's text then stays, even while
  // revealing.
  const right = choices[answer]
  // False both without an answer and for −1, the choice when the time is up. Both are announced as
  // too late instead of wrong.
  const hasChosen = (mine[round]?.choice ?? -1) >= 0
  return (
    <p role="status" className="sr-only">
      {revealing && right
        ? t(isRightNow(match) ? 'quiz.said.right' : hasChosen ? 'quiz.said.wrong' : 'quiz.said.late', { answer: pick(right) })
        : id && t('quiz.said.question', { n: num(round + 1), text: pick(text) })}
    </p>
  )
}

/** Questions with more letters need three lines on a small phone. */
const LONG = 46

/** Takes all data from its props, so that a card that is leaving keeps its own question. */
function Question({ match, id }: { match: QuizMatch; id: string }) {
  const pick = usePick()
  // False while the card is animating out, which makes it inert: its buttons then take neither
  // taps nor focus. Outside an `AnimatePresence` the card counts as present.
  const here = usePresenceContext()?.present ?? true
  const { category, text, choices, answer } = questionById(id)
  const { mine, round, revealing, hidden, poll } = match
  const [, toy] = SUBJECTS[category.en] ?? OTHER
  const words = pick(text)
  const chosen = mine[round]?.choice
  // Before the reveal, only the user's choice stands out. After it, the right answer is marked
  // even if nobody chose it: with answer 2 and choice 0, button 2 is 'right', 0 is 'wrong' and the
  // others are 'idle'. If the time ran out, the choice −1 matches no button, so only the right one
  // is marked.
  const stateOf = (choice: number) => {
    if (!revealing) return choice === chosen ? 'picked' : 'idle'
    return choice === answer ? 'right' : choice === chosen ? 'wrong' : 'idle'
  }
  // `contents` gives this element no box of its own, so its children are laid out directly in the
  // card, while `inert` still applies to them.
  return (
    <div className="contents" inert={!here}>
      <span aria-hidden="true" className="quiz-toy">
        <img src={toy} alt="" draggable={false} />
      </span>
      <h2
        className={cn(
          'my-3 grid min-h-16 place-items-center text-balance font-bold',
          words.length > LONG ? 'text-[17px] leading-6.5' : 'text-[19px] leading-8',
        )}
      >
        {words}
      </h2>
      {/* Ignores a second tap meant for the previous question. */}
      <div data-pays={round} className="quiz-answers grid grid-cols-2 gap-x-2.5 gap-y-3.5 pb-1">
        {choices.map((label, k) =>
          hidden.includes(k) ? (
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the choice
            <span key={k} className="quiz-answer is-gone" />
          ) : (
            <AnswerButton
              // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the choice
              key={k}
              label={pick(label)}
              state={stateOf(k)}
              picked={k === chosen}
              disabled={revealing || !!mine[round]}
              share={poll?.[k]}
              onPick={() => useQuizStore.getState().answer(k)}
            />
          ),
        )}
      </div>
    </div>
  )
}

interface AnswerButtonProps {
  label: string
  state: 'idle' | 'picked' | 'right' | 'wrong'
  /**
   * Kept apart from `state`, which no longer tells after the reveal whether the user chose a
   * 'right' button. `aria-pressed` needs to know.
   */
  picked: boolean
  /**
   * True from the moment the round has an answer, before the reveal, so that a second tap can't
   * change the choice.
   */
  disabled: boolean
  /** How many people have chosen this answer, in percent. */
  share?: number
  onPick: () => void
}

function AnswerButton({ label, state, picked, disabled, share, onPick }: AnswerButtonProps) {
  // The bar with the share is drawn only on buttons not marked right or wrong. It has full width
  // and is shifted out by what is missing: a share of 30 gives −70%, multiplied by `--kv-mirror`,
  // whose sign sets the direction.
  const isOpen = state === 'idle' || state === 'picked'
  const Icon = state === 'right' ? Check : state === 'wrong' ? X : null
  return (
    <PlainButton
      disabled={disabled}
      aria-pressed={picked}
      className={cn('quiz-answer', state !== 'idle' && `is-${state}`)}
      feel="select"
      onClick={onPick}
    >
      {share !== undefined && isOpen && (
        <span aria-hidden="true" className="quiz-share">
          <i style={{ transform: `translateX(calc(${clamp(share, 0, 100) - 100}% * var(--kv-mirror)))` }} />
        </span>
      )}
      <span className="relative inline-flex items-center gap-1.5">
        {Icon && <Icon size={18} strokeWidth={3.2} aria-hidden="true" className="shrink-0" />}
        {label}
      </span>
    </PlainButton>
  )
}

const SECONDS = QUESTION_MS / 1000
const RADIUS = 33
/**
 * The circumference, about 207.3. As the dash length it makes one dash cover the whole ring, and
 * the offset then hides a part of it: with half of the time left, about 103.7. The radius and half
 * of the stroke make 36, which fits into the 38 from the centre to the edge.
 */
const LENGTH = 2 * Math.PI * RADIUS

/** The remaining seconds. While the right answer is shown, the ring fills up for the next question. */
function QuizClock({ match }: { match: QuizMatch }) {
  const t = useT()
  const { endsAt, revealing, round } = match
  const seconds = useSecondsUntil(revealing ? null : endsAt)
  // After the last question no other one follows, so the ring doesn't fill up.
  const refills = revealing && round + 1 < QUESTIONS
  // The refill lasts as long as the reveal, so the ring is full when the next question opens.
  // Otherwise 0 lets it jump with each second.
  const fillMs = refills ? revealTime(match) : 0
  // Also shows the full time while no deadline is known yet. An extended deadline can give more
  // than `SECONDS`: the number shows that, and `Math.min` below keeps the ring at full.
  const shown = refills || !endsAt ? SECONDS : seconds
  // Blue down to 10 seconds, amber from 9 to 6, and red from 5.
  const color = shown <= 5 ? '#e0324e' : shown <= 9 ? '#e59a12' : '#3f7bff'
  return (
    <div className="quiz-clock" role="timer" aria-label={`${shown} ${t('quiz.seconds.word')}`}>
      <svg viewBox="0 0 76 76" width="76" height="76" fill="none" strokeWidth="6" aria-hidden="true">
        <circle cx="38" cy="38" r={RADIUS} stroke="#e2d6f5" />
        <circle
          cx="38"
          cy="38"
          r={RADIUS}
          stroke={color}
          strokeLinecap="round"
          strokeDasharray={LENGTH}
          strokeDashoffset={LENGTH * (1 - Math.min(1, shown / SECONDS))}
          style={{ transition: `stroke-dashoffset ${fillMs}ms linear, stroke 300ms` }}
        />
      </svg>
      <b className="text-[28px] leading-none">
        <SlidingNumber value={shown} />
      </b>
    </div>
  )
}
