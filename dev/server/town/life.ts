import { mulberry32 } from '#/lib/mulberry32'
import type { Realtime } from '../realtime'
import type { User, World } from '../world'

/** A moment in the town's life, as what happens in it sees it. */
export interface Moment {
  world: World
  realtime: Realtime
  /** From 0 up to 1, by the town's seed: the same town lives the same life. */
  random: () => number
  /** One of a list, or nothing of an empty one. */
  pick: <T>(list: readonly T[]) => T | undefined
  /** Who lives here. */
  people: User[]
  /** Who comes from outside and was here in the last minutes. */
  visitors: User[]
}

/** A feature's habits: its part of the town's life. Listed in `index.ts`. */
export interface Habits {
  name: string
  /** Once in every town: what was here before anybody came. A town that stands already gets new habits, too. */
  settle?: (moment: Moment) => void
  /** Once for everybody who comes from outside, before their first call is answered. */
  arrive?: (moment: Moment, visitor: User) => void
  /** Again and again, after so many seconds each. */
  every?: Record<string, [seconds: number, run: (moment: Moment) => void]>
  /** What was planned with `plan`, by its name. */
  on?: Record<string, (moment: Moment, data: never) => void>
}

interface Clock {
  /** Milliseconds that the town has lived. It stands still while nobody runs it. */
  now: number
  seed: number
  done: Set<string>
  due: { at: number; name: string; data: object }[]
}

const clockOf = (world: World) => world.bag<Clock>('life', () => ({ now: 0, seed: 1, done: new Set(), due: [] }))

/** Something to happen after a while, if the town lives. `name` is one of the `on` of some habits. */
export function plan(world: World, name: string, seconds: number, data: object = {}): void {
  const clock = clockOf(world)
  clock.due.push({ at: clock.now + seconds * 1000, name, data })
}

const PRESENT_MS = 10 * 60_000

/** Runs the town: by the second with `start`, by hand with `step`. */
export class Life {
  readonly #world: World
  readonly #realtime: Realtime
  readonly #habits: readonly Habits[]
  #timer: ReturnType<typeof setInterval> | undefined

  constructor(world: World, realtime: Realtime, habits: readonly Habits[]) {
    this.#world = world
    this.#realtime = realtime
    this.#habits = habits
    for (const one of habits) if (one.settle) this.#once(`settle ${one.name}`, one.settle)
    const { due } = clockOf(world)
    for (const one of habits)
      for (const [name, [seconds]] of Object.entries(one.every ?? {}))
        if (!due.some((planned) => planned.name === `every ${one.name} ${name}`)) plan(world, `every ${one.name} ${name}`, seconds)
  }

  #moment(): Moment {
    const random = mulberry32(clockOf(this.#world).seed++)
    const all = [...this.#world.users.values()]
    return {
      world: this.#world,
      realtime: this.#realtime,
      random,
      pick: (list) => list[Math.floor(random() * list.length)],
      people: all.filter(({ ways }) => ways),
      visitors: all.filter(({ ways, seenAt = 0 }) => !ways && Date.now() - seenAt < PRESENT_MS),
    }
  }

  /** A fault of one leaves the others alive. */
  #run(name: string, happening: (moment: Moment) => void): void {
    try {
      happening(this.#moment())
    } catch (error) {
      console.error(`[stand-in] ${name}`, error)
    }
  }

  #once(name: string, happening: (moment: Moment) => void): void {
    const { done } = clockOf(this.#world)
    if (done.has(name)) return
    done.add(name)
    this.#run(name, happening)
  }

  welcome(visitor: User): void {
    if (visitor.ways) return
    for (const { name, arrive } of this.#habits) if (arrive) this.#once(`arrive ${name} ${visitor.id}`, (moment) => arrive(moment, visitor))
  }

  #happen(name: string, data: object): void {
    for (const one of this.#habits) {
      const planned = one.on?.[name]
      if (planned) this.#run(name, (moment) => planned(moment, data as never))
      for (const [key, [seconds, run]] of Object.entries(one.every ?? {})) {
        if (name !== `every ${one.name} ${key}`) continue
        plan(this.#world, name, seconds)
        this.#run(name, run)
      }
    }
  }

  /** Lets so many seconds pass at once, with all that happens in them. */
  step(seconds: number): void {
    const clock = clockOf(this.#world)
    const until = clock.now + seconds * 1000
    for (;;) {
      const next = clock.due.reduce<Clock['due'][number] | undefined>(
        (first, one) => (first && first.at <= one.at ? first : one),
        undefined,
      )
      if (!next || next.at > until) break
      clock.due.splice(clock.due.indexOf(next), 1)
      clock.now = next.at
      this.#happen(next.name, next.data)
    }
    clock.now = until
  }

  start(): void {
    this.#timer ??= setInterval(() => this.step(1), 1000).unref()
  }

  stop(): void {
    clearInterval(this.#timer)
    this.#timer = undefined
  }
}
