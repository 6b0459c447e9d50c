import type { TokenPair } from './world'

/** Signs in to the app's currently loaded modules. Works after `vi.resetModules()` too. */
export async function enterApp(userId: number, tokens: TokenPair): Promise<void> {
  const { storeTokens } = await import('#/core/session/tokens')
  const { useSessionStore } = await import('#/core/session/sessionStore')
  const { changeSession } = await import('#/core/session/sessionChange')
  await changeSession(() => {
    void storeTokens(tokens)
    // Former names belong to the user, as in the app's own sign-in.
    useSessionStore.setState(({ userId: before, formerly }) => ({
      userId: String(userId),
      formerly: before === String(userId) ? formerly : null,
    }))
  })
}
