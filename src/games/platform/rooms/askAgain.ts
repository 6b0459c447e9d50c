import { hasSession } from '#/core/net/tokens'

/** Asks once more where nothing came back: the server may have done it all the same, and says so then. */
export async function askAgain<Outcome extends { ok: boolean }>(ask: () => Promise<Outcome>, lost: string): Promise<Outcome> {
  const outcome = await ask()
  return 'why' in outcome && outcome.why === lost && hasSession() ? ask() : outcome
}
