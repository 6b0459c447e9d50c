import { hasSession } from './tokens'

// Life without an account: before somebody signs in, or when a guest's phone found no server. Four questions, each answered in one place.
// Screens ask `useHasSession`, and take the samples of `useSamplePeople`, `useSampleGames` and `loadSamplePosts`.

/**
 * May the server be asked? What it says; `otherwise` without an account. Without an answer too, unless `failed` looks at the error and gives
 * something else.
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

/** Is the person among samples alone? They are who plays then, and whose posts there are: the server knows none of them. */
export const amongSamples = (): boolean => !hasSession()

/** Are there samples to see? What the server has said. Until it has, an account sees nothing, and who has none the samples. */
export const orSamples = <Rows extends readonly unknown[]>(said: Rows | null | undefined, samples: () => Rows): Rows | [] =>
  said ?? (amongSamples() ? samples() : [])

/** Does what the person earns, wins and buys count on this phone alone? With an account only the server says so. */
export const countsHere = (): boolean => !hasSession()
