/*
 * Records wheel wins for residents: six backdated ones at the town's start, then one per run of
 * the recurring spin.
 */
import { BUILT_IN_TABLES, rollSocket } from '#/rewards/wheel/wheelTables'
import { noteWin } from '../routes/wheel'
import type { Habits, Moment } from './life'

const MINUTE = 60_000

function spinWheel({ world, people, pick, random }: Moment, at?: number): void {
  const person = pick(people)
  // Squaring favours low sockets' neighbours here, giving 0 to 4: a draw of 0.5 yields 1.
  if (person) noteWin(world, person, rollSocket(random(), BUILT_IN_TABLES).at, Math.floor(random() ** 2 * 5), at)
}

/** Residents spin the wheel, too. */
export const prizes: Habits = {
  name: 'prizes',
  startTown(moment) {
    for (const minutes of [140, 61, 34, 19, 8, 3]) spinWheel(moment, Date.now() - minutes * MINUTE)
  },
  every: { spin: [150, spinWheel] },
}
