import { isSampleId, toSampleId } from '#/core/net/request/sampleIds'
import { optionalList } from '#/lib/readFields'
import { hasAccount } from './sessionStore'
import { hasSession, useHasSession } from './tokens'

// Samples are shown without an account: before signing in, or when a guest's phone couldn't reach the server. They come from
// `useSamplePeople`, `useSampleGames` and `loadSamplePosts`.

/** Whether a sample was still open when the account arrived. Its page or sheet closes then, as it has disappeared from all lists. */
export const useIsFormerSample = (id: unknown): boolean => useHasSession() && isSampleId(id)

/** Reads a stored list of people's or posts' ids. Until there is an account, they are samples. */
export const storedIds = (list: unknown): number[] => {
  const ids = optionalList<number>(list, 'number')
  return hasAccount() ? ids : ids.map(toSampleId)
}

/** The server's rows. Until they arrive, users with an account see none, and users without one see samples. */
export const orSamples = <Rows extends readonly unknown[]>(rows: Rows | null | undefined, samples: () => Rows): Rows | [] =>
  rows ?? (hasSession() ? [] : samples())

/**
 * A call that the server answers; without an account, `local` answers it on this phone, with the same result:
 * `export const spinWheel = orLocal(spinOnServer, spinLocally)`.
 */
export const orLocal = <Call extends (...args: never[]) => unknown>(onServer: Call, local: NoInfer<Call>): Call =>
  ((...args) => (hasSession() ? onServer : local)(...args)) as Call
