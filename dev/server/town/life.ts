import { mulberry32 } from '#/lib/mulberry32'
import type { Realtime } from '../realtime'
import type { User, World } from '../world'

/** The context in which a habit runs. */
export interface Moment {
  world: World
  realtime: Realtime
  /** From 0 up to 1. The seed belongs to the town, so the same town always behaves the same. */
  random: () => number
  /** A random element; undefined for an empty list. */
  pick: <T>(list: readonly T[]) => T | undefined
  /** All residents. */
  people: User[]
  /** Real users who were active in the last minutes. */
  visitors: User[]
}

/** A feature's part of the town's life. Listed in `index.ts`. */
export interface Habits {
  name: string
  /** Runs once per town and creates its past. Existing towns run new habits, too. */
  startTown?: (moment: Moment) => void
  /** Runs once per real user, before their first request is answered. */
  greetVisitor?: (moment: Moment, visitor: User) => void
  /** Runs repeatedly, at these intervals in seconds. */
  every?: Record<string, [seconds: number, run: (moment: Moment) => void]>
  /** Handlers of the events that were scheduled with `scheduleEvent`, by name. */
  on?: Record<string, (moment: Moment, data: never) => void>
}

interface Clock {
  /** Age of the town in ms. It doesn't advance while the town isn't running. */
  now: number
  seed: number
  done: Set<string>
  due: { at: number; name: string; data: object }[]
}

const clockOf = (world: World) => world.dataOf<Clock>('life', () => ({ now: 0, seed: 1, done: new Set(), due: [] }))

/** Schedules an event in the town's time. `name` is a handler in the `on` of some habits. */
export function scheduleEvent(world: World, name: string, seconds: number, data: object = {}): void {
  const clock = clockOf(world)
  clock.due.push({ at: clock.now + seconds * 1000, name, data })
}

const PRESENT_MS = 10 * 60_000

/** Runs the town: every second after `start`, or manually with `advanceTime`. */
export class Life {
  readonly #world: World
  readonly #realtime: Realtime
  readonly #habits: readonly Habits[]
  #timer: ReturnType<typeof setInterval> | undefined

  constructor(world: World, realtime: Realtime, habits: readonly Habits[]) {
    this.#world = world
    this.#realtime = realtime
    this.#habits = habits
    for (const habit of habits) if (habit.startTown) this.#once(`settle ${habit.name}`, habit.startTown)
    const { due } = clockOf(world)
    for (const habit of habits)
      for (const [name, [seconds]] of Object.entries(habit.every ?? {}))
        if (!due.some((planned) => planned.name === `every ${habit.name} ${name}`))
          scheduleEvent(world, `every ${habit.name} ${name}`, seconds)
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

  /** An error in one habit doesn't stop the others. */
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
    if (visitor.ways || visitor.isUnknown) return
    for (const { name, greetVisitor } of this.#habits)
      if (greetVisitor) this.#once(`arrive ${name} ${visitor.id}`, (moment) => greetVisitor(moment, visitor))
  }

  #happen(name: string, data: object): void {
    for (const habit of this.#habits) {
      const planned = habit.on?.[name]
      if (planned) this.#run(name, (moment) => planned(moment, data as never))
      for (const [key, [seconds, run]] of Object.entries(habit.every ?? {})) {
        if (name !== `every ${habit.name} ${key}`) continue
        scheduleEvent(this.#world, name, seconds)
        this.#run(name, run)
      }
    }
  }

  /** Advances the town by this many seconds, with all events in between. */
  advanceTime(seconds: number): void {
    const clock = clockOf(this.#world)
    const until = clock.now + seconds * 1000
    for (;;) {
      const next = clock.due.reduce<Clock['due'][number] | undefined>(
        (first, event) => (first && first.at <= event.at ? first : event),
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
    this.#timer ??= setInterval(() => this.advanceTime(1), 1000).unref()
  }

  stop(): void {
    clearInterval(this.#timer)
    this.#timer = undefined
  }
}
