import { Settings, X } from 'lucide-react'
import { useDeferredValue, useEffect, useEffectEvent, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { elapsedSince, serverMsUntil, serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { useDigits, useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { AWAY_MS } from '#/core/rules/cups'
import { QUESTION_MS } from '#/core/rules/quizTiming'
import { playSfx } from '#/core/sound/sfx'
import { REACTIONS } from '#/games/platform/reactions/gameReactions'
import { onVisibilityChange } from '#/lib/foreground'
import { foregroundTimeout } from '#/lib/whileForeground'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { Prerender } from '#/ui/kit/screens/Prerender'
import { SheetSound } from '#/ui/kit/sheets/SheetSound'
import { useBackClose } from '#/ui/navigation/backStack'
import { LeaveSheet } from '../../platform/end/LeaveSheet'
import { GameSettingsSheet } from '../../platform/hub/GameSettingsSheet'
import { FacesShop } from '../../platform/reactions/FacesShop'
import { isAnswered, isRightNow, type QuizMatch, revealTime } from '../rules/quizMatch'
import { isRightChoice, QUESTIONS } from '../rules/quizRules'
import { useQuizStore } from '../store/quizStore'
import { QuestionTable } from './QuestionTable'
import { QuizHeader } from './QuizHeader'
import { QuizPlayDock } from './QuizPlayDock'
import { QuizResultScreen } from './QuizResultScreen'
import { useQuizReactions } from './useQuizReactions'
import { VsIntro } from './VsIntro'

/** A whole quiz, from the intro to the result. */
export function QuizMatchScreen() {
  const phase = useQuizStore((quiz) => quiz.phase)
  const match = useQuizStore((quiz) => quiz.match)
  if (!match) return null
  return (
    <SheetSound>
      {phase === 'result' ? <QuizResultScreen key={match.id} match={match} /> : <QuizTable match={match} playing={phase === 'playing'} />}
    </SheetSound>
  )
}

function QuizTable({ match, playing }: { match: QuizMatch; playing: boolean }) {
  const t = useT()
  const digits = useDigits()
  const me = useMePerson()
  const [sheet, setSheet] = useState<'settings' | 'shop' | 'leave' | null>(null)
  const reactions = useQuizReactions(match)
  const [parting, setParting] = useState(false)
  const peek = useIsOpponentShown(match, playing)
  // The intro has already ended, so everything else that changes can wait until the question is visible.
  const begun = useDeferredValue(playing)
  useQuestionClock(match, playing)
  useRevealFeedback(match, playing, reactions.receive)
  const [isIntroOver, setIntroOver] = useState(false)
  // The first question waits while the user is asked whether to leave, because leaving before it costs nothing.
  const begins = isIntroOver && !playing && sheet !== 'leave'
  useEffect(() => {
    if (begins) useQuizStore.getState().beginPlay()
  }, [begins])
  const closeSheet = () => setSheet(null)
  const { opponent, id, live, code, result } = match
  // If the opponent has left, the match is already won.
  const leaveMatch = () => (result ? useQuizStore.getState().finish() : setSheet('leave'))
  useBackClose(true, leaveMatch)
  const isCut = useReachability((line) => line.isUnreachable) && id !== null
  const order = match.opponentRun.some(isAnswered) ? 'quiz.second' : 'quiz.first'
  return (
    <>
      <header
        data-theme={begun ? undefined : 'dark'}
        className="quiz-head mx-auto flex w-full max-w-120 items-center gap-2 px-3.5 pt-[calc(8px+var(--kv-safe-top))] text-ink"
      >
        <HeaderButton round label={t('game.settings.title')} icon={<Settings size={20} />} onClick={() => setSheet('settings')} />
        <span className="flex min-w-0 flex-1 items-center justify-center gap-2">
          <h1 className="h2">{t('game.quiz')}</h1>
          <span role="status" className="quiz-glass tiny truncate rounded-full px-2.5 py-0.5 font-bold">
            {isCut ? t('offline.waiting') : t('quiz.code', { n: digits(code) })}
          </span>
        </span>
        <HeaderButton round label={t('common.close')} icon={<X size={22} />} onClick={leaveMatch} />
      </header>
      <Prerender open={playing} near={parting} parts={4} className="quiz-table">
        {(laid) => (
          <>
            {laid > 0 && <QuizHeader match={match} me={me} peek={peek} reactions={reactions} withoutThem={laid === 1} />}
            {laid > 2 && <QuestionTable match={match} />}
            {laid > 3 && <QuizPlayDock match={match} onSend={reactions.send} onShop={() => setSheet('shop')} />}
          </>
        )}
      </Prerender>
      {!begun && (
        <VsIntro
          me={me}
          them={opponent}
          note={t(id === null ? 'quiz.recorded' : live ? 'quiz.live' : order)}
          parting={parting}
          onPart={() => setParting(true)}
          onDone={() => setIntroOver(true)}
        />
      )}
      <GameSettingsSheet open={sheet === 'settings'} onClose={closeSheet} />
      <FacesShop open={sheet === 'shop'} onClose={closeSheet} />
      <LeaveSheet
        open={sheet === 'leave' && !result}
        onClose={closeSheet}
        title={t('quiz.leave')}
        text={t(playing ? 'quiz.leave.body' : 'quiz.leave.early')}
        stay={t('quiz.leave.stay')}
        ways={[{ label: t('quiz.leave.go'), loses: playing, onClick: async () => useQuizStore.getState().quit() }]}
      />
    </>
  )
}

/** Ends a question when its time is up, and records if the user leaves the app during a question. */
function useQuestionClock({ endsAt, revealing }: QuizMatch, playing: boolean): void {
  const open = playing && !revealing
  useEffect(() => {
    if (!open || !endsAt) return
    const timer = setTimeout(() => useQuizStore.getState().answer(-1), serverMsUntil(endsAt))
    return () => clearTimeout(timer)
  }, [open, endsAt])

  useEffect(() => {
    if (!open) return
    let hiddenAt = 0
    return onVisibilityChange((isForeground) => {
      if (!isForeground) hiddenAt = serverNow()
      else if (hiddenAt && elapsedSince(hiddenAt) > AWAY_MS) useQuizStore.getState().markAway()
    })
  }, [open])
}

/** The latest time to show the opponent's answer, shortly before the question ends. */
const LAST_PEEK_MS = QUESTION_MS - 400

/**
 * Whether the opponent's answer to this question may be shown. An answer given earlier appears after the time that the opponent needed for
 * it.
 */
function useIsOpponentShown({ live, opponentRun, round, revealing }: QuizMatch, playing: boolean): boolean {
  const [seen, setSeen] = useState(-1)
  const ms = opponentRun[round]?.ms ?? 0
  const waits = playing && !revealing && ms > 0
  useEffect(() => {
    if (!waits) return
    const timer = setTimeout(setSeen, Math.min(ms, LAST_PEEK_MS), round)
    return () => clearTimeout(timer)
  }, [waits, ms, round])
  return live || seen === round
}

const BOT_REACTS_MS = 420

function timeout(run: () => unknown, ms: number): () => void {
  const timer = setTimeout(run, ms)
  return () => clearTimeout(timer)
}

/** Plays the feedback when the right answer is revealed, and then opens the next question or the result. */
function useRevealFeedback(match: QuizMatch, playing: boolean, receive: (face: string) => void): void {
  const revealed = playing && match.revealing
  const showBotReaction = useEffectEvent(receive)
  const playFeedback = useEffectEvent(() => {
    const { mine, round, id, live, opponentRun, questionIds } = match
    const right = isRightNow(match)
    if (mine[round]) {
      haptic(right ? 'correct' : 'wrong')
      playSfx(right ? 'correct' : 'wrong')
    }
    const isLast = round + 1 >= QUESTIONS
    const goOn = () => {
      const { finish, nextRound } = useQuizStore.getState()
      if (isLast) finish()
      else nextRound()
    }
    // If the two play at different times, the next question waits until the user returns to the app.
    const cancels = [(live || isLast ? timeout : foregroundTimeout)(goOn, revealTime(match))]
    const theirAnswer = opponentRun[round]
    // Built-in players sometimes react to their own right answers.
    if (id === null && theirAnswer && theirAnswer.ms % 3 === 0 && isRightChoice(questionIds[round]!, theirAnswer.choice))
      cancels.push(timeout(() => showBotReaction(REACTIONS[theirAnswer.ms % REACTIONS.length]!), BOT_REACTS_MS))
    return () => {
      for (const cancel of cancels) cancel()
    }
  })
  useEffect(() => {
    if (!revealed) return
    return playFeedback()
  }, [revealed])
}
