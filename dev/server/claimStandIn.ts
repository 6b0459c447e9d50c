import { afterAll, expect } from 'vitest'
import { buildSettings } from '#/lib/buildSettings'
import { enterApp } from './enterApp'

/** Gives a test's page a stand-in that no other page shares, and the means to script it. Its world is empty, unless `town` is asked for. */
export function claimStandIn({ town = false } = {}) {
  const root = `${location.origin}/stand-in/${town ? 'town-' : ''}${crypto.randomUUID()}`
  buildSettings.apiRoot = `${root}/v1`
  buildSettings.realtimeOrigin = root
  const post = (path: string, body: object = {}) =>
    fetch(`${root}/v1/${path}`, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) })
  // A real server may refuse what no route takes.
  afterAll(async () => expect(await (await post('dev/strange')).json()).toEqual([]))
  /** A new account on a new device; gives its id. `before` they are in, the phone may already know something of theirs. */
  async function signIn(before?: (id: number) => Promise<unknown>): Promise<string> {
    const reply = await post('auth/guest', { device_id: crypto.randomUUID() })
    const { user, ...tokens } = await reply.json()
    await before?.(user.id)
    await enterApp(user.id, tokens)
    return String(user.id)
  }
  return { post, signIn, script: (what: string, body?: object) => post(`dev/${what}`, body) }
}
