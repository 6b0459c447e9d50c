import { BUILT_IN_TABLES, rollSocket } from '#/rewards/wheel/wheelTables'
import { issueCard } from '../routes/rewardCards'
import { noteWin } from '../routes/wheel'
import { type Moment, plan, type Share } from './life'

const MINUTE = 60_000

function spin({ world, people, pick, random }: Moment, at?: number): void {
  const person = pick(people)
  if (person) noteWin(world, person, rollSocket(random(), BUILT_IN_TABLES).at, Math.floor(random() ** 2 * 5), at)
}

/** Others spin the wheel too, and whoever stays for a while gets a card to scratch. */
export const prizes: Share = {
  name: 'prizes',
  settle(moment) {
    for (const minutes of [140, 61, 34, 19, 8, 3]) spin(moment, Date.now() - minutes * MINUTE)
  },
  arrive({ world }, { id }) {
    plan(world, 'prizes.welcome', 300, { to: id })
    plan(world, 'prizes.active', 1500, { to: id })
  },
  every: { spin: [150, spin] },
  on: {
    'prizes.welcome'({ world }, { to }: { to: number }) {
      const person = world.users.get(to)
      if (person) issueCard(world, person, 'new', { kind: 'coin', amount: 120 })
    },
    'prizes.active'({ world }, { to }: { to: number }) {
      const person = world.users.get(to)
      if (person) issueCard(world, person, 'active', { kind: 'code', amount: 0, off: { m1: 40_000, m3: 90_000, m12: 250_000 } })
    },
  },
}
