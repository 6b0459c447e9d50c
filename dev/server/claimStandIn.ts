import { afterAll, expect } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { enterApp } from './enterApp'

/** Gives a test's page its own stand-in server and the means to control it. Its world is empty unless `town` is set. */
export function claimStandIn({ town = false } = {}) {
  const root = `${location.origin}/stand-in/${town ? 'town-' : ''}${crypto.randomUUID()}`
  buildSettings.apiRoot = `${root}/v1`
  buildSettings.realtimeOrigin = root
  const postJson = (path: string, body: object = {}) =>
    fetch(`${root}/v1/${path}`, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) })
  // A real server may refuse fields that no route accepts, so the stand-in records them and the test fails.
  afterAll(async () => expect(await (await postJson('dev/invalidRequests')).json()).toEqual([]))
  /**
   * Creates an account on a new device and returns its id. `before` runs before the sign-in, when the phone may already store data of that
   * account.
   */
  async function signIn(before?: (id: number) => Promise<unknown>): Promise<string> {
    const reply = await postJson('auth/guest', { device_id: crypto.randomUUID() })
    const { user, ...tokens } = await reply.json()
    await before?.(user.id)
    await enterApp(user.id, tokens)
    return String(user.id)
  }
  return { post: postJson, signIn, script: (what: string, body?: object) => postJson(`dev/${what}`, body) }
}
