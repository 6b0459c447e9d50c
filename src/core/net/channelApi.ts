import { fieldsOf, textOf } from '#/lib/readFields'
import { ApiError } from './apiClient'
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

export async function verifyChannelCode(identity: SignInIdentity, code: string): Promise<ChannelOutcome> {
  try {
    const reply = fieldsOf(await postFromPhone('/me/channel/verify', { identity: identity.value, code }, { once: true }))
    if (reply.merged !== true) return { ok: true, merged: false }
    const entry = reply.refresh_token ? readEntry(reply) : null
    if (entry) await enterAccount({ ...entry, identity, contact: identity, fresh: false })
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
