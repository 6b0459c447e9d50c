import { fieldsOf, textOf } from '#/lib/readFields'
import { ApiError, isRefusal } from './apiClient'
import { enterAccount, readEntry } from './enterAccount'
import type { SignInIdentity } from './identity'
import { postFromPhone } from './signInApi'

/** Sends a code to an address or number that the account is to have. "Too many" means that one was sent a moment ago. */
export async function requestChannelCode({ value }: SignInIdentity): Promise<{ ok: boolean }> {
  try {
    await postFromPhone('/me/channel/request', { identity: value })
    return { ok: true }
  } catch (error) {
    return { ok: error instanceof ApiError && error.status === 429 }
  }
}

export type ChannelOutcome =
  | { ok: true; merged: false }
  /** The identity belonged to another account, and this device is now signed in to that one. */
  | { ok: true; merged: true; userId: string; username: string; identity: SignInIdentity; name: string; photo: string | null }
  | { ok: false; why: 'attempts' | 'closed' | 'expired' | 'code' | 'offline' }

/**
 * Where it leads to another account, the one that asked is gone, and whatever else asks with its token is told so: an answer that got
 * lost is fetched before that.
 */
async function verify(identity: string, code: string): Promise<unknown> {
  const ask = () => postFromPhone('/me/channel/verify', { identity, code }, { once: true })
  try {
    return await ask()
  } catch (error) {
    if (isRefusal(error)) throw error
    return ask()
  }
}

export async function verifyChannelCode(identity: SignInIdentity, code: string): Promise<ChannelOutcome> {
  try {
    const reply = fieldsOf(await verify(identity.value, code))
    if (reply.merged !== true) return { ok: true, merged: false }
    const entry = reply.refresh_token ? readEntry(reply) : null
    if (entry) enterAccount({ ...entry, identity, contact: identity, fresh: false })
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
    return { ok: false, why: error instanceof ApiError ? whyNot(error) : 'offline' }
  }
}

function whyNot({ status, body }: ApiError) {
  if (status === 429) return 'attempts'
  if (status === 409) return 'closed'
  if (status === 422) return JSON.stringify(body).includes('expired') ? 'expired' : 'code'
  return 'offline'
}
