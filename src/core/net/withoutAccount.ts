import { optionalList } from '#/lib/readFields'
import { isSampleId, toSampleId } from '#/lib/sampleIds'
import { hasAccount } from './sessionStore'
import { hasSession, useHasSession } from './tokens'

// Rules for using the app without an account: before signing in, or when a guest's phone couldn't reach the server. Screens use
// `useHasSession`, and the samples of `useSamplePeople`, `useSampleGames` and `loadSamplePosts`.

/**
 * Asks the server if there is an account, and returns `otherwise` if not. After a failure it also returns `otherwise`, unless `failed`
 * returns something else.
 */
export async function fromServer<T, Otherwise = T>(
  otherwise: Otherwise,
  ask: () => Promise<T>,
  failed: (error: unknown) => Otherwise | Promise<Otherwise> = () => otherwise,
): Promise<T | Otherwise> {
  if (!hasSession()) return otherwise
  try {
    return await ask()
  } catch (error) {
    return failed(error)
  }
}

/** Whether the user sees only sample people and posts, which the server doesn't know. */
export const hasOnlySamples = (): boolean => !hasSession()

/** Whether a sample was still open when the account arrived. Its page or sheet closes then, as it has disappeared from all lists. */
export const useIsFormerSample = (id: unknown): boolean => useHasSession() && isSampleId(id)

/** Reads a stored list of people's or posts' ids. Until there is an account, they are samples. */
export const storedIds = (list: unknown): number[] => {
  const ids = optionalList<number>(list, 'number')
  return hasAccount() ? ids : ids.map(toSampleId)
}

/** The server's rows. Until they arrive, users with an account see none, and users without one see samples. */
export const orSamples = <Rows extends readonly unknown[]>(said: Rows | null | undefined, samples: () => Rows): Rows | [] =>
  said ?? (hasOnlySamples() ? samples() : [])

/** Whether earnings and purchases exist only on this phone. With an account, the server manages them. */
export const countsLocally = (): boolean => !hasSession()
