import { pause, SECOND } from './time'

/** Runs everything and waits for it, but at most two seconds, because work that needs the network may never end. Never fails. */
export async function settleAll(work: Iterable<() => unknown>): Promise<void> {
  const all = Promise.allSettled(Array.from(work, async (run) => run()))
  await Promise.race([all, pause(2 * SECOND)])
}
