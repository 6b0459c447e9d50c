import { ApiError, apiRequest } from './apiClient'
import { getDeviceId } from './deviceId'
import type { SignInIdentity } from './identity'
import { storeTokens } from './tokens'

/** Sends a code to an address or number that the account is to have. "Too many" means that one was sent a moment ago. */
export async function requestChannelCode({ value }: SignInIdentity): Promise<{ ok: boolean }> {
  try {
    await apiRequest('/me/channel/request', { method: 'POST', json: { identity: value, device_id: (await getDeviceId()).id } })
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

interface ChannelReply {
  merged?: boolean
  token?: string
  refresh_token?: string
  user: { id: number | string; username: string; name?: string | null; avatar?: string | null }
}

export async function verifyChannelCode(identity: SignInIdentity, code: string): Promise<ChannelOutcome> {
  try {
    const json = { identity: identity.value, code, device_id: (await getDeviceId()).id }
    const reply = (await apiRequest('/me/channel/verify', { method: 'POST', json })) as ChannelReply | null
    if (!reply?.merged) return { ok: true, merged: false }
    const { token, refresh_token, user } = reply
    if (token && refresh_token) await storeTokens({ token, refresh_token })
    return {
      ok: true,
      merged: true,
      userId: String(user.id),
      username: user.username,
      identity,
      name: user.name ?? '',
      photo: user.avatar ?? null,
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
