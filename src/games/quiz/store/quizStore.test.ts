/*
 * Plays the quiz through its store, as the screens would, and checks what the user ends up with:
 * phase, match, coins, badges, cup entries and history. Without an account, `start` makes a match
 * against the computer at once, so those tests mostly run without waiting. With an account, the
 * store talks to a test server whose state the tests also read and change directly, usually to
 * play the opponent's moves. Time comes from a controlled clock, and `waitUntil` repeats a check
 * until the app and the server have caught up. Each test begins with a fresh store and ends with
 * `quit`, so that no match or search runs on into the next one.
 */
import { afterAll, afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { eveningCup } from '#/competitions/cups/cupSchedule'
import { useCupStore } from '#/competitions/cups/cupStore'
import { serverMsUntil, serverNow } from '#/core/clock/serverClock'
import { useReachability } from '#/core/net/connection/reachability'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import { MINUTE, SECOND } from '#/lib/time'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import { useWalletStore } from '#/rewards/walletStore'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { useSheetQueue } from '#/ui/navigation/interruptions/whenFree'
import { gameSettings, type Match, matchById, matchCard, openMatch, playAction } from '../../../../dev/server/matches/matches'
import { queuesOf, searchMatch } from '../../../../dev/server/matches/queue'
import type { QuizBoard } from '../../../../dev/server/matches/quiz'
import { roomsOf, takeSeat } from '../../../../dev/server/matches/rooms'
import { openCup } from '../../../../dev/server/routes/competitions'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { startClock } from '../../../../dev/walk/clock'
import { useHistoryStore } from '../../platform/historyStore'
import { gamesState } from '../../platform/hub/hubStore'
import { refreshGamesHub } from '../../platform/hub/refreshHub'
import { useWaitedMatches } from '../../platform/lobby/waitedMatches'
import { parseMatch } from '../../platform/match/gameMatch'
import { usePlayedMatch } from '../../platform/match/playedMatch'
import { parkQuizQueue } from '../online/quizCalls'
import { QUESTION_BANK } from '../rules/questionBank'
import { questionById } from '../rules/questionCache'
import { hasOpponentLeft } from '../rules/quizMatch'
import { QUIZ_COINS } from '../rules/quizRules'
import { myPips } from '../table/pips'
import { useQuizStore } from './quizStore'

const server = standInForTests()
const quiz = () => useQuizStore.getState()
const { advanceTime, waitFor, waitUntil, sleep, stop } = startClock(Date.now(), server.isAnswering)
afterAll(stop)

// Without a socket, everything that the server would push has to be requested.
vi.stubGlobal('WebSocket', { OPEN: 1 })
/**
 * One event target serves as the document and also takes the listeners that are added globally, so
 * a single dispatched event reaches both kinds.
 */
const page = new EventTarget()
vi.stubGlobal('document', Object.assign(page, { hidden: false }))
// `bind` is needed because these are called as plain functions, and the methods of an EventTarget
// fail without their target as `this`.
for (const name of ['addEventListener', 'removeEventListener'] as const) vi.stubGlobal(name, page[name].bind(page))

// Runs before the `beforeEach` of each group, which may then set another session or balance. The
// 100 coins are the base of the sums in the tests without an account.
beforeEach(() => {
  useSessionStore.setState(SIGNED_OUT)
  // `true` replaces the whole state instead of merging, so that no field of an earlier match
  // survives.
  useQuizStore.setState(useQuizStore.getInitialState(), true)
  useHistoryStore.setState({ entries: [] })
  useWalletStore.setState({ coins: 100, diamonds: 0 })
})
// Resetting the store doesn't reach what lives outside it, such as the running search in a module
// variable. Quitting ends that through the app's own code.
afterEach(() => quiz().quit())

/** Skips everything before the first question. */
function skipToFirstQuestion(): void {
  // The order matters. `setReady` does nothing outside the phase `ready`, and `opponentFound`
  // leads there from `lobby`. If the match was opened in `ready`, `opponentFound` changes nothing.
  quiz().opponentFound()
  // Forced, so that a match against a person goes on to the intro at once instead of waiting until
  // the opponent is ready, too.
  quiz().setReady(true)
  quiz().beginPlay()
}
const current = () => quiz().match!
/**
 * What the app itself knows about the current question. For a question from the server this may be
 * -1, as the test of a whole match shows. `answerOf` asks the server instead.
 */
const rightAnswer = () => questionById(current().questionIds[current().round]!).answer

describe('without an account', () => {
  // Without tokens `hasSession` is false, so `start` sets a match against the computer before it
  // returns, and the tests can use it in the next line.
  beforeEach(() => storeTokens(null))

  test('a match is played to its end, and is paid and recorded once', () => {
    quiz().start()
    skipToFirstQuestion()
    for (let round = 0; round < 6; round++) {
      quiz().answer(rightAnswer())
      // A second answer to the same question must change nothing. If it replaced the first, `mine`
      // would fall below 6 wherever 0 is wrong.
      quiz().answer(0)
      if (round < 5) quiz().nextRound()
    }
    // One step past the sixth question, and then two more calls to finish. Together they must
    // still leave one entry and one payment.
    quiz().nextRound()
    quiz().finish()
    quiz().finish()
    const [game, ...others] = useHistoryStore.getState().entries
    expect(others).toEqual([])
    // The computer's answers are random, so the outcome is derived: with 6 right answers the user
    // can't lose, and draws only if the computer has 6 as well.
    expect(game).toMatchObject({ game: 'quiz', mine: 6, outcome: game!.theirs === 6 ? 'draw' : 'win' })
    expect(useWalletStore.getState().coins).toBe(100 + QUIZ_COINS[game!.outcome])
    // The questions are remembered in `seen`, which the next match against the computer hands to
    // `pickRound`.
    expect(quiz()).toMatchObject({ phase: 'result', earned: { coins: QUIZ_COINS[game!.outcome] }, seen: current().questionIds })
  })

  test('leaving during a match loses it, but leaving the lobby doesn’t', () => {
    quiz().start()
    // The match is still in the lobby here, so nothing may be recorded. The second match is left
    // after its first question has begun, and is the only one that counts.
    quiz().quit()
    expect(useHistoryStore.getState().entries).toEqual([])
    quiz().start()
    skipToFirstQuestion()
    quiz().quit()
    expect(useHistoryStore.getState().entries).toMatchObject([{ outcome: 'lose', coins: 0 }])
    expect(quiz()).toMatchObject({ phase: 'idle', match: null, losses: 1 })
  })

  test('leaving after the last answer counts as playing to the end', () => {
    quiz().start()
    skipToFirstQuestion()
    for (let round = 0; round < 6; round++) {
      // Moving on at the start of each later round means that nothing follows the sixth answer:
      // neither `nextRound` nor `finish`. `quit` alone has to complete the match.
      if (round) quiz().nextRound()
      quiz().answer(rightAnswer())
    }
    quiz().quit()
    // Whether it is a win or a draw depends on the computer's random answers, so only a loss is
    // ruled out.
    expect(useHistoryStore.getState().entries).toMatchObject([{ mine: 6, outcome: expect.not.stringMatching('lose') }])
    expect(quiz()).toMatchObject({ phase: 'idle', losses: 0 })
  })

  test('no loss lowers the best streak', () => {
    useBadgeStore.setState({ counts: { 'quiz.streak': 3 } })
    quiz().start()
    skipToFirstQuestion()
    // Finishes with no question answered. The match is counted as played, while the badge keeps
    // its best value of 3.
    quiz().finish()
    expect(useBadgeStore.getState().counts).toMatchObject({ 'quiz.play': 1, 'quiz.streak': 3 })
  })

  test('a match pays nothing if a guest’s account has arrived meanwhile', async () => {
    useSessionStore.setState({ guestAt: serverNow() })
    useBadgeStore.setState({ counts: { 'quiz.streak': 3 } })
    quiz().start()
    skipToFirstQuestion()
    // The account arrives between the first question and the first answer, so the match begins for
    // a guest and ends for a signed-in user.
    await waitFor(server.signIn())
    // Set after signing in, so that the check at the end compares with a known balance.
    useWalletStore.setState({ coins: 100 })
    for (let round = 0; round < 6; round++) {
      if (round) quiz().nextRound()
      // Surely a wrong choice: the one after the right one, with 3 followed by 0.
      quiz().answer((rightAnswer() + 1) % 4)
    }
    quiz().finish()
    expect(quiz()).toMatchObject({ phase: 'result', earned: null, streak: 0 })
    expect(useWalletStore.getState().coins).toBe(100)
    expect(useBadgeStore.getState().counts).toEqual({ 'quiz.streak': 3 })
  })

  test.each([
    ['played to its end', true],
    ['left', false],
  ])('a match that was %s counts for its cup', (_, won) => {
    const { id: cup } = eveningCup(serverNow())
    useCupStore.getState().put({ cupId: cup, joinedAt: serverNow(), matches: [], state: 'active' })
    quiz().start(null, { cup })
    skipToFirstQuestion()
    // An opponent without a single right answer makes six right answers a certain win. With the
    // computer's random answers it could also be a draw.
    useQuizStore.setState({ match: { ...current(), opponentRun: current().opponentRun.map(() => ({ choice: -1, ms: 0 })) } })
    // `won` is part of the condition, so in the second case no question is answered, and `quit`
    // leaves a match that has begun.
    for (let round = 0; won && round < 6; round++) {
      if (round) quiz().nextRound()
      quiz().answer(rightAnswer())
    }
    // The same call ends both cases: after six answers it completes the match as won, and after
    // none it gives the match up as lost.
    quiz().quit()
    expect(useCupStore.getState().entries[cup]!.matches).toMatchObject([{ won }])
  })

  test('an answer after the lifeline for more time isn’t taken for a fast one', async () => {
    quiz().start()
    skipToFirstQuestion()
    quiz().takeLifeline('time')
    await advanceTime(5 * SECOND)
    // The time is measured from when the question was shown. More time to answer must not be
    // subtracted, or 5 seconds of thinking would look like a quick answer.
    quiz().answer(rightAnswer())
    expect(current().mine[0]!.ms).toBeGreaterThanOrEqual(5000)
  })

  test('lifelines cost coins, but not if they are refused', () => {
    quiz().start()
    skipToFirstQuestion()
    // Swaps only the first question. `with` returns a new array, so the one in the store isn't
    // changed in place.
    const setQuestion = (id: string) => useQuizStore.setState({ match: { ...current(), questionIds: current().questionIds.with(0, id) } })
    const coins = () => useWalletStore.getState().coins
    setQuestion('q4')
    // A refusal because of the question, not the balance: there are still 100 coins. The sum below
    // shows that it cost nothing.
    expect(quiz().takeLifeline('poll')).toBe(false)
    setQuestion('q1')
    expect(quiz().takeLifeline('cut2')).toBe(true)
    expect(current().hidden).toHaveLength(2)
    expect(current().hidden).not.toContain(rightAnswer())
    // The same lifeline is refused a second time for one question, while a different one is still
    // accepted.
    expect(quiz().takeLifeline('cut2')).toBe(false)
    expect(quiz().takeLifeline('time')).toBe(true)
    expect(serverMsUntil(current().endsAt)).toBeGreaterThan(15_000)
    expect(quiz().takeLifeline('time')).toBe(false)
    expect(quiz().takeLifeline('skip')).toBe(true)
    // A new question takes the place of the old one in the same round, so the choices that were
    // hidden for the old one must be shown again.
    expect(current()).toMatchObject({ hidden: [], usedThisRound: { skip: 1 } })
    expect(current().questionIds[0]).not.toBe('q1')
    // Three lifelines were accepted and three refusals were free so far: 100 - 30 - 20 - 25 = 25.
    expect(coins()).toBe(100 - 30 - 20 - 25)
    // With 25 coins and no diamonds this one can't be paid, and the balance has to stay at 25.
    expect(quiz().takeLifeline('solve')).toBe(false)
    expect(coins()).toBe(25)
  })
})

describe('with an account', () => {
  let me: User
  let opponent: User
  let match: Match
  const here = () => server.standIn
  // Looked up again on each call, so the tests see the server's present state and not the one from
  // the start of the match.
  const board = () => matchById(here(), match.id).board as QuizBoard
  const playAs = (user: User, name: string, data = {}) => playAction(here(), user, match.id, name, data)
  /** Starts a match between both players and opens it in the app. */
  function startMatch({ reveal = false, live = true } = {}): void {
    // Has to be set before the match is opened, because the card that the app receives is made
    // from it.
    gameSettings(here().world, me, 'quiz').live = live
    match = openMatch(here(), 'quiz', [me, opponent])
    // Turning the card into JSON and back gives the app its own copy, as a network would.
    // Otherwise later moves on the server could change the app's match without any message.
    quiz().adopt(parseMatch(JSON.parse(JSON.stringify(matchCard(here().world, match, me))))!, { reveal })
  }
  // The right answer to the question that a seat has open. The number of answers given is also the
  // index of the open question: after two answers it is the third. It can't be called once a seat
  // has answered them all.
  const answerOf = (seat: number) => QUESTION_BANK[board().seats[seat]!.questions[board().seats[seat]!.answers.length]!]!.answer
  const playRival = (rounds: number) => {
    for (let round = 0; round < rounds; round++) {
      // A question has to be opened on the server before it can be answered.
      playAs(opponent, 'next')
      // The choice after the right one is always wrong, so the opponent ends with 0 points,
      // however many rounds they play.
      playAs(opponent, 'answer', { round: board().seats[1]!.answers.length, choice: (answerOf(1) + 1) % 4 })
    }
  }
  const questionShown = (round: number) =>
    waitUntil(() => {
      // `revealing` is checked because the round number alone would also fit a question whose
      // answer is already being shown.
      expect(current()).toMatchObject({ round, revealing: false })
      expect(current().questionIds[round]).not.toBe('')
    })

  beforeEach(async () => {
    me = await waitFor(server.signIn())
    // Opponents of other tests may still be waiting.
    queuesOf(here().world, 'quiz').clear()
    opponent = here().world.addUser({ name: 'Reza' })
    // The general setup has put 100 coins into the wallet. The app's balance has to agree with the
    // server's before costs and rewards can be compared.
    useWalletStore.setState({ coins: holdingsOf(me).coins })
  })

  test('a search ends with another searching player, or with one who joins the user’s table', async () => {
    quiz().start()
    // Tried repeatedly, because the opponent finds nobody until the user's own request has reached
    // the queue.
    await waitUntil(() => expect(searchMatch(here(), opponent, 'quiz')).not.toBeNull())
    // The match stays in `lobby` although an opponent is there, because the search opens it with
    // `reveal`. Opened otherwise, a match played at the same time would begin in `ready`.
    await waitUntil(() => expect(quiz()).toMatchObject({ phase: 'lobby', search: null, match: { opponent: { id: opponent.id } } }))
    const first = current().id!
    quiz().quit()
    await waitUntil(() => expect(matchById(here(), first).state).not.toBe('playing'))
    const table = () => roomsOf(here()).find(({ players, state }) => state === 'open' && players.includes(me.id))
    // The table of the first search has to be gone, or the second half could seat the opponent at
    // the old one.
    await waitUntil(() => expect(table()).toBeUndefined())

    // Emptied in place, so that the request awaited below can only belong to the second search.
    here().calls.length = 0
    quiz().start()
    // Waits until the search has begun, because a player who joins earlier doesn't count as found by it.
    await waitUntil(() => expect(here().calls.some(({ method, path }) => `${method} ${path}` === 'POST /games/quiz/queue')).toBe(true))
    await waitUntil(() => expect(table()).toBeDefined())
    const { id } = table()!
    takeSeat(here(), table()!, opponent)
    await waitUntil(() => expect(quiz()).toMatchObject({ phase: 'lobby', match: { opponent: { id: opponent.id } } }))
    // The match in the app must be the one that came from this table, not one from the queue.
    expect(roomsOf(here()).find((room) => room.id === id)!.match).toBe(current().id)
  })

  test('offline, the user plays the computer for nothing, even if the connection returns meanwhile, except for a cup', () => {
    useBadgeStore.setState({ counts: {} })
    const { coins } = useWalletStore.getState()
    useReachability.setState({ isUnreachable: true })
    onTestFinished(() => useReachability.setState({ isUnreachable: false }))
    // A cup counts only the server's matches, so even now a search begins and no match against the
    // computer is made.
    quiz().start(null, { cup: 'c1' })
    expect(quiz()).toMatchObject({ match: null, search: {} })
    quiz().start()
    skipToFirstQuestion()
    // Solves the first question, which is why the loop begins at round 1. The balance is compared
    // at the end, so this must have been free.
    expect(quiz().takeLifeline('solve')).toBe(true)
    // The store listens for this change and would start a search in `lobby` or `ready`. The match
    // is already being played, so it has to go on.
    useReachability.setState({ isUnreachable: false })
    for (let round = 1; round < 6; round++) {
      quiz().nextRound()
      quiz().answer(rightAnswer())
    }
    quiz().finish()
    expect(quiz()).toMatchObject({ phase: 'result', match: { id: null }, earned: null })
    expect([useWalletStore.getState().coins, useBadgeStore.getState().counts]).toEqual([coins, {}])
    quiz().start()
    expect(quiz()).toMatchObject({ match: null, search: {} })
  })

  test('if the app learns only during the search that the server is unreachable, the user plays the computer', async () => {
    // The app still takes the server for reachable, so `start` begins a real search, whose
    // requests are then lost.
    server.standIn.trouble({ drop: 'before', times: 99 })
    onTestFinished(() => useReachability.setState({ isUnreachable: false }))
    quiz().start()
    expect(quiz()).toMatchObject({ match: null, search: {} })
    // When the search now fails as `offline`, the store starts again, and this time takes the path
    // to a match against the computer.
    useReachability.setState({ isUnreachable: true })
    await waitUntil(() => expect(quiz()).toMatchObject({ phase: 'lobby', match: { id: null }, error: null }))
  })

  test.each([
    ['before a match against the computer begins, people are searched for', false, null],
    ['later, the match goes on', true, { id: null }],
  ])('if the connection returns %s', (_, isBegun, match) => {
    useReachability.setState({ isUnreachable: true, isSilent: true })
    onTestFinished(() => useReachability.setState({ isUnreachable: false }))
    quiz().start()
    quiz().opponentFound()
    // A match against the computer has no id, so `setReady` goes on to the intro without waiting.
    // That one step decides whether the match is kept.
    if (isBegun) quiz().setReady()
    // The phone has a network, which may lead nowhere.
    useReachability.setState({ isUnreachable: false })
    // While `isSilent` is still set, the store must not give up the match for a search that may
    // reach nobody.
    expect(quiz().match).toMatchObject({ id: null })
    useReachability.setState({ isSilent: false })
    // In `ready`, the match is dropped for a search, so it is null. After the intro has begun, the
    // same match without an id remains.
    expect(quiz()).toMatchObject({ match })
  })

  test('messages may appear during a search, but nothing during a quiz', async () => {
    const activities = () => useSheetQueue.getState().over
    quiz().start()
    expect(activities()).toEqual(['read'])
    await waitUntil(() => expect(searchMatch(here(), opponent, 'quiz')).not.toBeNull())
    await waitUntil(() => expect(activities()).toEqual(['play']))
    quiz().quit()
    expect(activities()).toEqual([])
  })

  test('a search that begins just after a found quiz was closed finds another opponent', async () => {
    quiz().start()
    await waitUntil(() => expect(searchMatch(here(), opponent, 'quiz')).not.toBeNull())
    await waitUntil(() => expect(quiz().match).not.toBeNull())
    const first = current().id!
    // The delay lets the new search overtake the end of the old match, so that the server may
    // still consider the first match as being played when the user searches again.
    here().trouble({ on: 'POST /games/quiz/matches/:id/quit', delayMs: 500 })
    quiz().quit()
    quiz().start()
    await waitUntil(() => expect(matchById(here(), first).state).not.toBe('playing'))
    await waitUntil(() => expect(searchMatch(here(), opponent, 'quiz')).not.toBeNull())
    // A greater id proves that the second search hasn't simply returned the match that was just
    // closed.
    await waitUntil(() => expect(current().id).toBeGreaterThan(first))
  })

  test('a search continues with a match that has already begun for the user, and opens no table', async () => {
    const called = openMatch(here(), 'quiz', [me, opponent])
    // The match is already waiting for the user when they search. It has to be opened instead of a
    // new one, so no room may be requested.
    useWaitedMatches.setState({ asked: parseMatch(JSON.parse(JSON.stringify(matchCard(here().world, called, me)))) })
    here().calls.length = 0
    quiz().start()
    await waitUntil(() => expect(quiz()).toMatchObject({ phase: 'lobby', search: null, match: { id: called.id } }))
    expect(here().calls.filter(({ method, path }) => `${method} ${path}` === 'POST /games/rooms')).toEqual([])
  })

  test('a cancelled search leaves neither a place in the queue nor a table', async () => {
    // The first value is the place in the queue, the second an open table with the user at it.
    // Both must be there before cancelling, or their absence afterwards would prove nothing.
    const places = () => [
      [...queuesOf(here().world, 'quiz').values()].some((queue) => queue.has(me.id)),
      roomsOf(here()).some(({ players, state }) => state === 'open' && players.includes(me.id)),
    ]
    quiz().start()
    await waitUntil(() => expect(places()).toEqual([true, true]))
    quiz().cancelSearch()
    await waitUntil(() => expect(places()).toEqual([false, false]))
    // An opponent who searches now would get a match if any place had been left behind.
    expect(searchMatch(here(), opponent, 'quiz')).toBeNull()
    expect(quiz()).toMatchObject({ phase: 'idle', search: null })
  })

  test('a search that is cancelled while its request is pending leaves no place in the queue', async () => {
    // Holds the request that creates the place. If the user's cancellation overtakes it, there is
    // nothing to remove yet, and the place could appear afterwards.
    const letGo = here().hold('POST /games/quiz/queue')
    quiz().start()
    await waitFor(letGo.reached)
    quiz().cancelSearch()
    await letGo()
    await waitUntil(() => expect(here().calls.filter(({ method }) => method === 'DELETE')).toHaveLength(2))
  })

  test('a search that found nobody has no table while the app is in the background, and begins anew on return', async () => {
    const setVisible = (shown: boolean) => {
      // `hidden` has to change before the event, because listeners read it when they are called.
      Object.assign(page, { hidden: !shown })
      page.dispatchEvent(new Event('visibilitychange'))
    }
    const hasTable = () => roomsOf(here()).some(({ players, state }) => state === 'open' && players.includes(me.id))
    quiz().start()
    await waitUntil(() => expect(hasTable()).toBe(true))
    // After four minutes without an opponent the search is parked. Only then does going to the
    // background take the table away in this test.
    sleep(4 * MINUTE)
    await waitUntil(() => expect(quiz().search).toMatchObject({ parked: true }))
    setVisible(false)
    await waitUntil(() => expect(hasTable()).toBe(false))
    // Cleared before the return, so that the request found below shows a search that began anew.
    here().calls.length = 0
    setVisible(true)
    await waitUntil(() => expect(hasTable()).toBe(true))
    await waitUntil(() => expect(here().calls).toContainEqual(expect.objectContaining({ method: 'POST', path: '/games/quiz/queue' })))
    expect(quiz().search).toMatchObject({ parked: false })
    here().calls.length = 0
    quiz().cancelSearch()
    await waitUntil(() => expect(here().calls).toContainEqual(expect.objectContaining({ method: 'DELETE', path: '/games/quiz/queue' })))
  })

  // Each row gives the minutes searched before leaving, the minutes in the background, and whether
  // the search goes on. Four minutes are enough for the search to be parked, and none are not.
  test.each([
    ['20 minutes in the background, a search ends, because the user no longer expects a match', 0, 20, false],
    ['20 minutes in the background, a search begins anew if the server has held the user’s place', 4, 20, true],
    ['a night in the background, a search ends even if the server has held the user’s place', 4, 400, false],
  ])('after %s', async (_, before, away, goesOn) => {
    const setVisible = (shown: boolean) => {
      Object.assign(page, { hidden: !shown })
      page.dispatchEvent(new Event('visibilitychange'))
    }
    quiz().start()
    await waitUntil(() => expect(here().calls).toContainEqual(expect.objectContaining({ method: 'POST', path: '/games/quiz/queue' })))
    sleep(before * MINUTE)
    await waitUntil(() => expect(quiz().search).toMatchObject({ parked: before > 0 }))
    setVisible(false)
    sleep(away * MINUTE)
    here().calls.length = 0
    setVisible(true)
    // Checked without waiting: the decision has to be made as soon as the app is visible again.
    expect(quiz()).toMatchObject(goesOn ? { phase: 'lobby', error: null } : { phase: 'idle', error: 'forgotten' })
    // Gives a search that should have ended enough time to send a request, so that finding none
    // means something.
    await advanceTime(10 * SECOND)
    const searches = here().calls.filter(({ method, path }) => method === 'POST' && path === '/games/quiz/queue')
    expect(searches.length > 0).toBe(goesOn)
  })

  test('a user whose place in the queue may not be held is told so', async () => {
    here().trouble({ on: 'POST /games/quiz/queue/park', status: 503 })
    quiz().start()
    await waitUntil(() => expect(here().calls).toContainEqual(expect.objectContaining({ method: 'POST', path: '/games/quiz/queue' })))
    sleep(4 * MINUTE)
    await waitUntil(() => expect(quiz().search).toMatchObject({ parked: true }))
    // Removes whatever was shown before, so that the alert awaited below comes from leaving.
    clearAlert()
    quiz().quit()
    await waitUntil(() => expect(currentAlert()).not.toBeNull())
  })

  test('a search doesn’t end because the connection was gone for minutes', async () => {
    quiz().start()
    await waitUntil(() => expect(here().calls.some(({ method, path }) => `${method} ${path}` === 'POST /games/quiz/queue')).toBe(true))
    here().trouble({ on: 'GET /games/quiz/queue', drop: 'before', times: 99 })
    sleep(4 * MINUTE)
    here().calls.length = 0
    // A new request after four minutes shows that the search is still asking, even though each of
    // its requests is lost.
    await waitUntil(() => expect(here().calls).toContainEqual(expect.objectContaining({ method: 'GET', path: '/games/quiz/queue' })))
    here().endTroubles()
    await waitUntil(() => expect(searchMatch(here(), opponent, 'quiz')).not.toBeNull())
    await waitUntil(() => expect(quiz()).toMatchObject({ phase: 'lobby', match: { opponent: { id: opponent.id } } }))
  })

  test('leaving the lobby is reported without retries, because a retry could end the next search', async () => {
    here().calls.length = 0
    // The request reaches the server and only its response is lost. To the app this looks like a
    // failure, and that is when it might be tempted to retry.
    here().trouble({ on: 'POST /games/quiz/queue/park', drop: 'after' })
    await waitFor(parkQuizQueue())
    expect(here().calls.filter(({ path }) => path === '/games/quiz/queue/park')).toHaveLength(1)
  })

  test('the search reports why the server doesn’t take part', async () => {
    here().trouble({ on: 'POST /games/quiz/queue', status: 503, times: 99 })
    quiz().start()
    // The reason travels from the search to the store, which returns to `idle` and keeps it in
    // `error` for the screen.
    await waitUntil(() => expect(quiz()).toMatchObject({ phase: 'idle', error: 'busy' }))
  })

  test('a cup that the user hasn’t entered isn’t reported as a connection problem', async () => {
    quiz().start(null, { cup: openCup(here().world).id })
    await waitUntil(() => expect(quiz()).toMatchObject({ phase: 'idle', error: 'cup_not_entered' }))
  })

  test.each([
    ['was lost', { drop: 'before', times: 3 }],
    ['can’t be read', { status: 200, body: {}, times: 3 }],
  ] as const)('if the response to an answer %s, the question is open again', async (_, error) => {
    startMatch()
    skipToFirstQuestion()
    await questionShown(0)
    here().trouble({ on: 'POST /games/quiz/matches/:id/answer', ...error })
    // The server can't be reached for a while either.
    here().trouble({ on: 'POST /games/quiz/matches/:id/next', drop: 'before', times: 3 })
    quiz().answer(answerOf(0))
    // The answer was shown as given while it was being sent. It has to be taken back, or the user
    // couldn't choose again.
    await waitUntil(() => expect(current()).toMatchObject({ round: 0, mine: { 0: null } }))
    expect(quiz().phase).toBe('playing')
    here().endTroubles()
    // The same choice is accepted now, which shows that the failed attempt has left nothing behind
    // that blocks the question.
    quiz().answer(answerOf(0))
    await waitUntil(() => expect(current()).toMatchObject({ revealing: true, mine: { 0: { choice: rightAnswer() } } }))
  })

  test('an answer that a broken connection has lost is sent again before the question is over', async () => {
    startMatch()
    skipToFirstQuestion()
    await questionShown(0)
    // Leaves little of the question's time, so the app can't afford to wait long for a response
    // before it sends the answer again.
    await advanceTime(9 * SECOND)
    // The request gets no response, and doesn't reach the server.
    here().hold('POST /games/quiz/matches/:id/answer', { status: 503 })
    quiz().answer(answerOf(0))
    await waitUntil(() => expect(current()).toMatchObject({ revealing: true, mine: { 0: { choice: rightAnswer() } } }))
    // Exactly one answer: sending it twice must not make the server record two.
    expect(board().seats[0]!.answers).toMatchObject([{ ok: true }])
  })

  test('a whole match: the server’s questions, a lost response, a lifeline, and a result that is paid once', async () => {
    const before = holdingsOf(me).coins
    startMatch()
    // The phone knows the answers of earlier matches.
    const { questions } = board().seats[0]!
    // Puts a question first whose answer the app doesn't know and which isn't in this round yet.
    // Ids are one higher than the index in the bank: index 0 has the id 1.
    questions[0] = QUESTION_BANK.findIndex((_, at) => questionById(String(at + 1)).answer < 0 && !questions.includes(at))
    expect(quiz().phase).toBe('ready')
    skipToFirstQuestion()
    await questionShown(0)
    expect(rightAnswer()).toBe(-1)
    // The server records the answer, but none of the responses arrive. The app can't learn whether
    // the choice was right.
    here().trouble({ on: 'POST /games/quiz/matches/:id/answer', drop: 'after', times: 3 })
    quiz().answer(answerOf(0))
    // Nobody has called `nextRound`: the app has found out by itself that the server is already
    // past the first question.
    await questionShown(1)
    expect(board().seats[0]!.answers).toMatchObject([{ ok: true }])
    // `done` says only that the question was answered. `hit` would claim a right answer that the
    // app can't confirm yet.
    expect(myPips(current())[0]).toBe('done')

    expect(quiz().takeLifeline('solve')).toBe(true)
    await waitUntil(() => expect(current()).toMatchObject({ revealing: true, assisted: { 1: true } }))
    expect(useWalletStore.getState().coins).toBe(before - 30)
    // Rounds 0 and 1 are over, the first by an answer and the second by the lifeline.
    for (let round = 2; round < 6; round++) {
      quiz().nextRound()
      await questionShown(round)
      quiz().answer(answerOf(0))
      await waitUntil(() => expect(current().revealing).toBe(true))
      expect(current().mine[round]!.choice).toBe(rightAnswer())
    }
    quiz().finish()
    // The opponent hasn't played, so there is neither an outcome nor a reward yet.
    expect(quiz()).toMatchObject({ phase: 'result', earned: null, match: { waiting: true } })

    playRival(6)
    await waitUntil(() => expect(quiz().earned).toMatchObject({ coins: QUIZ_COINS.win }))
    expect(hasOpponentLeft(current())).toBe(false)
    // A server may list no answers.
    const { players } = current().result!
    // An empty list of answers must not be taken for a player who has left.
    expect(hasOpponentLeft({ result: { void: false, players: players.map((player) => ({ ...player, answers: [] })) } })).toBe(false)
    quiz().finish()
    // Finishing again after the result has come must not count the win twice.
    expect(quiz().wins).toBe(1)
    expect(useHistoryStore.getState().entries).toMatchObject([{ outcome: 'win', mine: 6, theirs: 0 }])
    // The lifeline and the reward both have to appear in the balance, each once.
    await waitUntil(() => expect(useWalletStore.getState().coins).toBe(before - 30 + QUIZ_COINS.win))
    // Taken from the result, because the response to this answer was lost.
    expect(current().mine[0]).toMatchObject({ choice: questionById(current().questionIds[0]!).answer })
  })

  test.each(['I', 'they'])('a match doesn’t count if a player leaves before the first question: %s do', async (who) => {
    const before = [holdingsOf(me).coins, holdingsOf(opponent).coins]
    startMatch()
    // Not forced, so the user only reports being ready and the match stays in `ready`. No question
    // has begun when one of them leaves.
    quiz().setReady()
    if (who === 'I') quiz().quit()
    else playAs(opponent, 'quit')
    await waitUntil(() => expect(matchById(here(), match.id).state).toBe('void'))
    // Only the user who stays sees a result. The one who left has closed the match.
    if (who === 'they') await waitUntil(() => expect(quiz()).toMatchObject({ phase: 'result', earned: null, match: { waiting: false } }))
    expect([holdingsOf(me).coins, holdingsOf(opponent).coins]).toEqual(before)
    expect([useHistoryStore.getState().entries, quiz().losses]).toEqual([[], 0])
  })

  test('a user who returns during the first question continues with it', async () => {
    startMatch()
    // Taken before the first question, so the card itself doesn't show that the match has begun.
    // Only what the store remembers in `begun` can tell.
    const sent = parseMatch(matchCard(here().world, match, me))!
    skipToFirstQuestion()
    await questionShown(0)
    // Imitates leaving the screen without quitting: `begun` is kept, and the server isn't told
    // anything.
    useQuizStore.setState({ phase: 'idle', match: null })
    quiz().adopt(sent)
    expect(quiz().phase).toBe('playing')
    await questionShown(0)
  })

  test('two quick taps use a lifeline once, and none is used while an answer is being sent', async () => {
    startMatch()
    skipToFirstQuestion()
    await questionShown(0)
    // Both calls come before any response, so the second has to be refused by what the app itself
    // remembers about the first.
    expect([quiz().takeLifeline('cut2'), quiz().takeLifeline('cut2')]).toEqual([true, false])
    await waitUntil(() => expect(current()).toMatchObject({ hidden: { length: 2 }, used: { cut2: 1 } }))
    quiz().answer(answerOf(0))
    expect(quiz().takeLifeline('skip')).toBe(false)
  })

  test('a lifeline may also be paid with gems, and none is requested that the user can’t pay', async () => {
    startMatch()
    skipToFirstQuestion()
    await questionShown(0)
    useWalletStore.setState({ coins: 5, diamonds: 1 })
    // 5 coins are too few for either. The second goes through because the diamond can pay for it.
    expect([quiz().takeLifeline('poll'), quiz().takeLifeline('solve')]).toEqual([false, true])
  })

  test('after a lifeline whose response was lost, the same one for the next question is another one', async () => {
    startMatch()
    skipToFirstQuestion()
    await questionShown(0)
    const lifelineCalls = () => here().calls.filter(({ path }) => path.endsWith('/lifeline')).length
    here().trouble({ on: 'POST /games/quiz/matches/:id/lifeline', drop: 'after', times: 3 })
    quiz().takeLifeline('cut2')
    // Waits until all attempts are used up. The server has applied the lifeline, but the app has
    // no response.
    await waitUntil(() => expect(lifelineCalls()).toBe(3))
    quiz().answer(answerOf(0))
    await waitUntil(() => expect(current().revealing).toBe(true))
    quiz().nextRound()
    await questionShown(1)
    // Asked repeatedly until it is accepted, and not again after that, because `waitUntil` ends
    // with the first success.
    await waitUntil(() => expect(quiz().takeLifeline('cut2')).toBe(true))
    await waitUntil(() => expect(current().hidden).toHaveLength(2))
    // The hidden choices must belong to the second question. If the server took the request for a
    // repetition of the first, the app would show something else.
    expect(current().hidden).toEqual(board().seats[0]!.hidden)
  })

  test('a refused lifeline updates the balance, which may have been spent on another phone', async () => {
    startMatch()
    skipToFirstQuestion()
    await questionShown(0)
    // Changes only the server's balance. The app still believes that it can pay, so it sends the
    // request, and learns the truth from the refusal.
    Object.assign(holdingsOf(me), { coins: 0, diamonds: 0 })
    expect(quiz().takeLifeline('cut2')).toBe(true)
    await waitUntil(() => expect(useWalletStore.getState().coins).toBe(0))
  })

  test.each(['skip', 'time'] as const)(
    'no answer is sent while “%s” is pending, and the lifeline counts even if its response is lost',
    async (help) => {
      startMatch()
      skipToFirstQuestion()
      await questionShown(0)
      const { endsAt } = current()
      // Moves time on, so that a new end of the question can be told from the old one.
      await advanceTime(SECOND)
      const letGo = here().hold('POST /games/quiz/matches/:id/lifeline')
      here().trouble({ on: 'POST /games/quiz/matches/:id/lifeline', drop: 'after', times: 3 })
      quiz().takeLifeline(help)
      // An answer without a choice, as if the time had run out. It must be ignored, because the
      // pending lifeline may still change the question or its end.
      quiz().answer(-1)
      expect(current().mine[0]).toBeNull()
      await letGo()
      // No response tells the app what has happened, so it must have taken the use and the new end
      // from the server's state.
      await waitUntil(() => expect(current()).toMatchObject({ used: { [help]: 1 }, endsAt: board().seats[0]!.endsAt }))
      expect(current().endsAt).toBeGreaterThan(endsAt)
      // For `skip`, this is the replaced question. Indexes on the server begin at 0 and ids at 1,
      // hence the added 1.
      expect(current().questionIds[0]).toBe(String(board().seats[0]!.questions[0]! + 1))
      quiz().answer(answerOf(0))
      await waitUntil(() => expect(board().seats[0]!.answers).toMatchObject([{ ok: true }]))
    },
  )

  test.each([true, false])(
    'an open quiz counts as a match being played, so that nothing interrupts it (both at the same time: %s)',
    async (live) => {
      match = openMatch(here(), 'quiz', [me, opponent])
      // `live` is overwritten in the card, so both ways of taking a seat are covered: following
      // the opponent, and only marking the match as being played.
      quiz().adopt(parseMatch({ ...JSON.parse(JSON.stringify(matchCard(here().world, match, me))), live })!)
      await waitUntil(() => expect(usePlayedMatch.getState().id).toBe(match.id))
      quiz().quit()
      expect(usePlayedMatch.getState().id).toBeNull()
    },
  )

  // Makes a new card from the server's present state, so it contains everything that was played
  // since the match was first opened.
  const reopenMatch = () => quiz().adopt(parseMatch(JSON.parse(JSON.stringify(matchCard(here().world, matchById(here(), match.id), me))))!)

  test('a match that was begun on another phone continues at the open question, with the results so far', async () => {
    match = openMatch(here(), 'quiz', [me, opponent])
    playAs(me, 'next')
    playAs(me, 'answer', { round: 0, choice: answerOf(0) })
    // The results so far come from the match's row in the hub, which `adopt` looks up. Without
    // this refresh the row would be missing or old.
    await waitFor(refreshGamesHub.runAgain())
    reopenMatch()
    // The card is already past the first round, so the lobby and the intro are skipped.
    expect(quiz().phase).toBe('playing')
    expect(myPips(current()).slice(0, 2)).toEqual(['hit', 'open'])
    await questionShown(1)
  })

  test('a match at different times can wait for its first question, and reports its result whenever it comes', async () => {
    // Copied out as a number before the match, so later changes to the holdings don't affect it.
    const { coins } = holdingsOf(me)
    startMatch({ live: false })
    expect(quiz().phase).toBe('lobby')
    // Leaving before the first question doesn't end a match at different times, unlike one in
    // which both play at once.
    quiz().quit()
    reopenMatch()
    skipToFirstQuestion()
    for (let round = 0; round < 6; round++) {
      await questionShown(round)
      quiz().answer(answerOf(0))
      await waitUntil(() => expect(current().revealing).toBe(true))
      if (round < 5) quiz().nextRound()
    }
    const { questionIds } = current()
    quiz().finish()
    expect(quiz()).toMatchObject({ phase: 'result', earned: null, match: { waiting: true } })
    // While waiting for the result, the user isn't playing, so other things may interrupt them
    // again.
    expect(usePlayedMatch.getState().id).toBeNull()
    // The balances that are read when the user stops playing don't contain the reward yet.
    await waitFor(refreshHoldings())

    playRival(6)
    await waitUntil(() => expect(quiz().earned).toMatchObject({ coins: QUIZ_COINS.win }))
    await waitUntil(() => expect(useWalletStore.getState().coins).toBe(coins + QUIZ_COINS.win))
    quiz().quit()
    reopenMatch()
    // An ended match opens directly at its result, and still has the questions that the user was
    // shown.
    expect(quiz()).toMatchObject({ phase: 'result', match: { questionIds } })
  })

  test('a match at different times is in the user’s list as soon as they leave it', async () => {
    // Loads the list before the match exists, so that the match can only get into it by a later
    // update.
    await waitFor(refreshGamesHub())
    startMatch({ live: false })
    quiz().quit()
    await waitUntil(() => expect(gamesState().active).toMatchObject([{ id: String(match.id) }]))
  })

  test('a user who leaves after their opponent has won', async () => {
    startMatch()
    skipToFirstQuestion()
    await questionShown(0)
    playAs(opponent, 'next')
    // The opponent leaves after opening a question, so the match counts and the user wins. Before
    // the first question it would have been void.
    playAs(opponent, 'quit')
    await waitUntil(() => expect(current().result).not.toBeNull())
    expect(hasOpponentLeft(current())).toBe(true)
    quiz().quit()
    // The result was already there, so quitting must record the win and not a loss for leaving.
    expect(useHistoryStore.getState().entries).toMatchObject([{ outcome: 'win' }])
  })

  test('a match that the opponent has begun starts without waiting for both to be ready', async () => {
    match = openMatch(here(), 'quiz', [me, opponent])
    // One answer of the opponent is enough for `adopt` to see that a match played at the same time
    // has begun, so it calls `beginPlay` at once.
    playRival(1)
    quiz().adopt(parseMatch(JSON.parse(JSON.stringify(matchCard(here().world, match, me))))!)
    expect(quiz().phase).toBe('playing')
    await questionShown(0)
  })
})
