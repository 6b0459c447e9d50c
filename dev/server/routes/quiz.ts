/*
 * Runs the quiz for a user: searching for an opponent, then answering, using lifelines and
 * quitting. A search exists as long as the user has an entry in the map of wanted cups, and each
 * poll asks the queue again through queueReply. Moves within a match go through performAct, which
 * hands back the updated board and the user's seat for the reply. Lifelines are also paid for, and
 * the payment is returned if the move fails.
 */
import { type LifelineId, lifelineById } from '#/games/quiz/rules/quizRules'
import { GEM_WORTH } from '#/rewards/reward'
import { gameSettings, type Match, matchById, matchCard, matchesWith, performAction } from '../matches/matches'
import { answerSearch, leaveQueue } from '../matches/queue'
import { ANSWER, answerCard, LIFELINE, pollCard, type QuizBoard, questionCard } from '../matches/quiz'
import { type Call, Failure, route } from '../route'
import type { World } from '../world'
import { checkEntered } from './competitions'
import { holdingsOf } from './session'

/** The app polls during a search. After this time, a resident joins. */
const ROUND_MS = 6000

type Here = Pick<Call, 'world' | 'realtime' | 'user'>

/** The cup that a searching user's match counts for. */
const cupsWanted = (world: World) => world.dataOf('quiz.cups', () => new Map<number, string | null>())

function queueReply(call: Here) {
  const settings = gameSettings(call.world, call.user, 'quiz')
  const played = matchesWith(call, call.user).filter(({ game }) => game === 'quiz').length
  // In every third quiz that the search finds, the two play at different times.
  settings.live = played % 3 !== 2
  // The altered setting applies to this search only and is put back to true right after. With 2, 5
  // or 8 quizzes played, it is false here.
  const reply = answerSearch(call, 'quiz', { cup: cupsWanted(call.world).get(call.user.id) })
  settings.live = true
  // Without a match, the reply names the end of the current 6-second window: at 13,000 ms it is
  // 18,000. Polls within one window thus agree on the time.
  return reply.data ? reply : { ...reply, until: Math.ceil(Date.now() / ROUND_MS) * ROUND_MS }
}

function leaveSearch({ world, user }: Here): void {
  leaveQueue(world, user, 'quiz')
  // Without this entry, the next poll answers 'none' and does not search again.
  cupsWanted(world).delete(user.id)
}

/**
 * Expects the user to sit in this match and throws otherwise.
 */
const seatIn = ({ seats }: Match, { user }: Here) => seats.find((seat) => seat.user === user.id)!.seat
const boardOf = (call: Here & Pick<Call, 'params'>) => matchById(call, call.params.id).board as QuizBoard

/** Performs an action, and returns the updated match and the user's seat. */
function performAct(call: Call, name: string) {
  const { match } = performAction(call, call.user, call.params.id, name, call.body)
  return { match, board: match.board as QuizBoard, seat: seatIn(match, call) }
}

function answerReply({ match, board, seat }: ReturnType<typeof performAct>, at: number) {
  // `at` is the index of the answered round, passed in because the board may already have moved
  // on. A seat whose `endsAt` is null gets no next question.
  const { result } = match
  return { ...answerCard(board, seat, at), next: board.seats[seat]!.endsAt === null ? null : questionCard(board, seat), result }
}

/** Charges the price in coins, and the rest in gems. */
function chargeCoins({ user }: Here, price: number): () => void {
  const holdings = holdingsOf(user)
  // Gems cover only what the coins lack, rounded up, and the surplus returns as coins. If a gem
  // were worth 100, a price of 250 with 30 coins would take 3 gems and leave 30 + 300 - 250 = 80
  // coins.
  const gems = Math.max(0, Math.ceil((price - holdings.coins) / GEM_WORTH))
  if (gems > holdings.diamonds) throw new Failure(409, 'insufficient_balance')
  const change = gems * GEM_WORTH - price
  holdings.diamonds -= gems
  holdings.coins += change
  // Undoes the charge by differences, so other changes to the balance in the meantime are kept.
  // Call it once at most.
  return () => {
    holdings.diamonds += gems
    holdings.coins -= change
  }
}

function lifelineReply(call: Call<{ id: string }>) {
  const id = call.body.id as LifelineId
  // Read before the action, which may add an answer. For 'solve', it points answerReply at the
  // round that was solved.
  const at = boardOf(call).seats[seatIn(matchById(call, call.params.id), call)]!.answers.length
  // Charging first means that a user who can't pay is refused before the match changes.
  const giveBack = chargeCoins(call, lifelineById(id).price)
  try {
    const after = performAct(call, 'lifeline')
    const own = after.board.seats[after.seat]!
    const { coins, diamonds } = holdingsOf(call.user)
    return {
      lifeline: id,
      coins,
      diamonds,
      ...(id === 'time' && { ends_at: own.endsAt }),
      ...(id === 'cut2' && { hidden: own.hidden }),
      ...(id === 'poll' && { poll: pollCard(after.board, after.seat) }),
      ...(id === 'skip' && questionCard(after.board, after.seat)),
      ...(id === 'solve' && answerReply(after, at)),
    }
  } catch (error) {
    giveBack()
    throw error
  }
}

export const quiz = [
  route('POST /games/quiz/queue', { cup_id: 'text|null' }, (call) => {
    const cup = call.body.cup_id
    // Comes first, so that a throw leaves the wanted cup untouched.
    checkEntered(call, cup)
    // A null cup is stored too. It means a search without a cup, which is why polling tests for
    // the key and not for its value.
    cupsWanted(call.world).set(call.user.id, cup)
    return { ...queueReply(call), calling: true }
  }),
  route('GET /games/quiz/queue', (call) => (cupsWanted(call.world).has(call.user.id) ? queueReply(call) : { status: 'none' })),
  route('DELETE /games/quiz/queue', leaveSearch),
  route('POST /games/quiz/queue/park', leaveSearch),

  route('POST /games/quiz/matches/:id/next', (call) => {
    const { board, seat } = performAct(call, 'next')
    return { data: questionCard(board, seat) }
  }),
  route('POST /games/quiz/matches/:id/answer', ANSWER, (call) => ({ data: answerReply(performAct(call, 'answer'), call.body.round) })),
  route('POST /games/quiz/matches/:id/lifeline', LIFELINE, (call) => ({ data: lifelineReply(call) })),
  route('POST /games/quiz/matches/:id/ready', (call) => ({ both: performAct(call, 'ready').board.seats.every(({ ready }) => ready) })),
  route('POST /games/quiz/matches/:id/quit', (call) => ({ data: matchCard(call.world, performAct(call, 'quit').match, call.user) })),
]
