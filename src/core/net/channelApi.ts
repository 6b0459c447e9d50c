import { fieldsOf, textOf } from '#/lib/readFields'
import { anyReply, isRefusal, isTooSoon, newOperation } from './apiClient'
import { enterAccount, readEntry } from './enterAccount'
import type { SignInIdentity } from './identity'
import { type CodeFault, codeFaultOf, postFromPhone } from './signInApi'

/**
 * Sends a code to an address or number that the user wants to add. A rate limit counts as success, because a code was sent a moment ago.
 */
export async function requestChannelCode({ value }: SignInIdentity): Promise<{ ok: boolean }> {
  try {
    await postFromPhone('/me/channel/request', { identity: value }, { once: newOperation(), isAnswer: anyReply })
    return { ok: true }
  } catch (error) {
    return { ok: isTooSoon(error) }
  }
}

export type ChannelOutcome =
  | { ok: true; merged: false }
  /** The identity belonged to another account, and this device is now signed in to it. */
  | { ok: true; merged: true; userId: string; username: string; identity: SignInIdentity; name: string; photo: string | null }
  | { ok: false; why: CodeFault | 'closed' }

export async function verifyChannelCode(identity: SignInIdentity, code: string): Promise<ChannelOutcome> {
  try {
    const asked = { identity: identity.value, code }
    const reply = fieldsOf(await postFromPhone('/me/channel/verify', asked, { once: 'ever', isAnswer: anyReply }))
    if (reply.merged !== true) return { ok: true, merged: false }
    const entry = reply.refresh_token ? readEntry(reply) : null
    if (entry) await enterAccount({ ...entry, identity, contact: identity, fresh: false, joined: true })
    const { id, username, name, avatar } = fieldsOf(reply.user)
    return {
      ok: true,
      merged: true,
      userId: String(id),
      username: textOf(username) ?? '',
      identity,
      name: textOf(name) ?? '',
      photo: textOf(avatar),
    }
  } catch (error) {
    return { ok: false, why: isRefusal(error) && error.status === 409 ? 'closed' : codeFaultOf(error) }
  }
}
