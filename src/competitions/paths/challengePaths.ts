import type { Bilingual } from '#/core/i18n/locale'
import type { Reward } from '#/rewards/reward'

export interface ChallengeStep {
  /** The path's id, a dot and the step's own name: `quiz.streak3`. */
  id: string
  title: Bilingual
  /** The badge store's count that this step uses, and the value to reach. */
  metric: string
  target: number
  /** Whether this is a milestone, which pays gems. */
  node: boolean
  reward: Reward[]
}

export interface ChallengePath {
  id: 'ludo' | 'ludo2' | 'football' | 'quiz'
  /** Ids of its games. */
  games: string[]
  name: Bilingual
  steps: ChallengeStep[]
}

type Row = [key: string, fa: string, en: string, metric: string, target: number, coins: number, xp: number, gems?: number]

const challengeSteps = (path: string, rows: Row[]): ChallengeStep[] =>
  rows.map(([key, fa, en, metric, target, coins, xp, gems]) => ({
    id: `${path}.${key}`,
    title: { fa, en },
    metric,
    target,
    node: gems !== undefined,
    reward: [{ kind: 'coin', amount: coins }, ...(gems ? [{ kind: 'gem', amount: gems } as const] : []), { kind: 'xp', amount: xp }],
  }))

// biome-ignore format: a table
const LUDO: Row[] = [
  ['play1', 'یک دست منچ را تا پایان بازی کنید', 'Finish a game of Ludo', 'ludo4.play', 1, 50, 20],
  ['play3', 'سه دست منچ بازی کنید', 'Play three games of Ludo', 'ludo4.play', 3, 60, 20],
  ['win1', 'اولین برد خود را بگیرید', 'Take your first win', 'ludo4.win', 1, 80, 30],
  ['win3', 'سه دست منچ ببرید', 'Win three games of Ludo', 'ludo4.win', 3, 150, 40, 9],
  ['play10', 'ده دست منچ بازی کنید', 'Play ten games of Ludo', 'ludo4.play', 10, 90, 30],
  ['win5', 'پنج دست منچ ببرید', 'Win five games of Ludo', 'ludo4.win', 5, 120, 40],
  ['back', 'از آخر جدول به صدر برسید', 'Come last, finish first', 'ludo4.comeback', 1, 250, 60, 15],
  ['play20', 'بیست دست منچ بازی کنید', 'Play twenty games of Ludo', 'ludo4.play', 20, 140, 40],
  ['win10', 'ده دست منچ ببرید', 'Win ten games of Ludo', 'ludo4.win', 10, 180, 50],
  ['win25', 'بیست‌وپنج دست منچ ببرید', 'Win twenty-five games of Ludo', 'ludo4.win', 25, 400, 100, 24],
]
// biome-ignore format: a table
const LUDO_DUEL: Row[] = [
  ['play1', 'یک منچ دو نفره را تا پایان بازی کنید', 'Finish a Ludo duel', 'ludo2.play', 1, 50, 20],
  ['play3', 'سه منچ دو نفره بازی کنید', 'Play three duels', 'ludo2.play', 3, 60, 20],
  ['win1', 'اولین حریف خود را ببرید', 'Beat your first opponent', 'ludo2.win', 1, 80, 30],
  ['win3', 'سه حریف را ببرید', 'Beat three opponents', 'ludo2.win', 3, 150, 40, 9],
  ['play10', 'ده منچ دو نفره بازی کنید', 'Play ten duels', 'ludo2.play', 10, 90, 30],
  ['win5', 'پنج حریف را ببرید', 'Beat five opponents', 'ludo2.win', 5, 120, 40],
  ['play20', 'بیست منچ دو نفره بازی کنید', 'Play twenty duels', 'ludo2.play', 20, 140, 40],
  ['win10', 'ده حریف را ببرید', 'Beat ten opponents', 'ludo2.win', 10, 250, 60, 15],
  ['win15', 'پانزده حریف را ببرید', 'Beat fifteen opponents', 'ludo2.win', 15, 180, 50],
  ['win25', 'بیست‌وپنج حریف را ببرید', 'Beat twenty-five opponents', 'ludo2.win', 25, 400, 100, 24],
]
// biome-ignore format: a table
const FOOTBALL: Row[] = [
  ['play1', 'یک بازی فوتبال را تا پایان بازی کنید', 'Finish a football match', 'football.play', 1, 50, 20],
  ['play3', 'سه بازی فوتبال بازی کنید', 'Play three matches', 'football.play', 3, 60, 20],
  ['win1', 'اولین بازی خود را ببرید', 'Win your first match', 'football.win', 1, 80, 30],
  ['goals5', 'پنج گل بزنید', 'Score five goals', 'football.goal', 5, 100, 30],
  ['win3', 'سه بازی ببرید', 'Win three matches', 'football.win', 3, 150, 40, 9],
  ['play10', 'ده بازی فوتبال بازی کنید', 'Play ten matches', 'football.play', 10, 90, 30],
  ['win5', 'پنج بازی ببرید', 'Win five matches', 'football.win', 5, 120, 40],
  ['goals25', 'بیست‌وپنج گل بزنید', 'Score twenty-five goals', 'football.goal', 25, 180, 50],
  ['win10', 'ده بازی ببرید', 'Win ten matches', 'football.win', 10, 250, 60, 15],
  ['win25', 'بیست‌وپنج بازی ببرید', 'Win twenty-five matches', 'football.win', 25, 400, 100, 24],
]
// biome-ignore format: a table
const QUIZ: Row[] = [
  ['play1', 'یک دست کوییز بازی کنید', 'Play a round of the quiz', 'quiz.play', 1, 50, 20],
  ['play3', 'سه دست کوییز بازی کنید', 'Play three rounds', 'quiz.play', 3, 60, 20],
  ['win1', 'اولین برد خود را بگیرید', 'Take your first win', 'quiz.win', 1, 80, 30],
  ['perfect1', 'یک دست را بدون اشتباه تمام کنید', 'Finish a round with no mistakes', 'quiz.perfect', 1, 150, 40, 9],
  ['play10', 'ده دست کوییز بازی کنید', 'Play ten rounds', 'quiz.play', 10, 90, 30],
  ['win5', 'پنج دست کوییز ببرید', 'Win five rounds', 'quiz.win', 5, 120, 40],
  ['streak3', 'سه برد پشت‌سرهم بگیرید', 'Win three in a row', 'quiz.streak', 3, 250, 60, 15],
  ['perfect3', 'سه دست را بدون اشتباه تمام کنید', 'Finish three rounds with no mistakes', 'quiz.perfect', 3, 140, 40],
  ['streak5', 'پنج برد پشت‌سرهم بگیرید', 'Win five in a row', 'quiz.streak', 5, 180, 50],
  ['win25', 'بیست‌وپنج دست کوییز ببرید', 'Win twenty-five rounds', 'quiz.win', 25, 400, 100, 24],
]

/** Ten goals for each game, in increasing difficulty. */
export const CHALLENGE_PATHS: readonly ChallengePath[] = [
  { id: 'ludo', games: ['monch'], name: { fa: 'منچ', en: 'Ludo' }, steps: challengeSteps('ludo', LUDO) },
  { id: 'ludo2', games: ['monch2'], name: { fa: 'منچ دو نفره', en: 'Ludo Duel' }, steps: challengeSteps('ludo2', LUDO_DUEL) },
  { id: 'football', games: ['football'], name: { fa: 'فوتبال', en: 'Football' }, steps: challengeSteps('football', FOOTBALL) },
  { id: 'quiz', games: ['quiz'], name: { fa: 'کوییز', en: 'Quiz' }, steps: challengeSteps('quiz', QUIZ) },
]

/** The counts that finished paths add for their badges. */
export const PATH_BADGE_METRICS: Readonly<Record<ChallengePath['id'], string>> = {
  ludo: 'path.ludo',
  ludo2: 'path.ludo2',
  football: 'path.football',
  quiz: 'path.quiz',
}

export const pathById = (id: string | undefined): ChallengePath | undefined => CHALLENGE_PATHS.find((path) => path.id === id)
export const pathForGame = (game: string): ChallengePath | undefined => CHALLENGE_PATHS.find(({ games }) => games.includes(game))

type Counts = Readonly<Record<string, number>>
type StepState = 'open' | 'ready' | 'claimed'

export function stepState({ id, metric, target }: ChallengeStep, claimed: Counts, counts: Counts): StepState {
  if (id in claimed) return 'claimed'
  return (counts[metric] ?? 0) >= target ? 'ready' : 'open'
}

interface StepRow {
  step: ChallengeStep
  state: StepState
  /** Current value of the count, up to the target. */
  at: number
}

/** A user's progress on a path. */
export function pathProgress(path: ChallengePath, claimed: Counts, counts: Counts) {
  const rows = path.steps.map(
    (step): StepRow => ({ step, state: stepState(step, claimed, counts), at: Math.min(counts[step.metric] ?? 0, step.target) }),
  )
  const taken = rows.filter(({ state }) => state === 'claimed').length
  return {
    path,
    rows,
    claimed: taken,
    total: rows.length,
    /** The next milestone; undefined after the last. */
    nextNode: rows.find(({ step, state }) => step.node && state !== 'claimed')?.step,
    finished: taken === rows.length,
  }
}

/** Unclaimed steps in display order: claimable ones, then those closest to completion, then the path's own order. */
export function openSteps(rows: readonly StepRow[]): StepRow[] {
  const stepProgress = ({ step, at, state }: StepRow) => (state === 'ready' ? 2 : step.target > 1 ? at / step.target : 0)
  return rows.filter(({ state }) => state !== 'claimed').sort((a, b) => stepProgress(b) - stepProgress(a))
}
