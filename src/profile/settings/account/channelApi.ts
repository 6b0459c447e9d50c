import { isRefusal } from '#/core/net/request/apiErrors'
import { hasEndedSession } from '#/core/session/deleteAccount'
import { namesOf, useSessionStore } from '#/core/session/sessionStore'
import { enterAccount, parseSignIn } from '#/core/signIn/enterAccount'
import { maskIdentity, type SignInIdentity } from '#/core/signIn/identity'
import {
  type CodeError,
  type CodeRequestOutcome,
  codeErrorOf,
  findSentCode,
  forgetSentCode,
  postFromPhone,
  requestCode,
  type SentCode,
} from '#/core/signIn/signInApi'
import { fieldsOf, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'

const PATH = '/me/channel/request'
/** Sends a code to an address or number that the user wants to add. */
export const requestChannelCode = (identity: SignInIdentity, isAgain?: boolean): Promise<CodeRequestOutcome> =>
  requestCode(PATH, identity, isAgain)
export const findChannelCode = (address?: string): SentCode | null => findSentCode(PATH, address)

export type ChannelOutcome =
  | { ok: true; merged: false }
  /** The identity belonged to another account, and this device is now signed in to it. */
  | { ok: true; merged: true; userId: string; username: string; identity: SignInIdentity; name: string; photo: string | null }
  | { ok: false; why: CodeError | 'closed' }

export async function verifyChannelCode(identity: SignInIdentity, code: string): Promise<ChannelOutcome> {
  const formerly = namesOf()
  try {
    const payload = { identity: identity.value, code }
    const response = fieldsOf(await postFromPhone('/me/channel/verify', payload, { changes: ['account'], once: true }))
    forgetSentCode()
    if (response.merged !== true) return { ok: true, merged: false }
    const entry = response.refresh_token ? parseSignIn(response) : null
    if (entry) await enterAccount({ ...entry, identity, contact: identity, fresh: false, joined: true })
    const { id, username, name, avatar } = fieldsOf(response.user)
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
    rethrowBug(error)
    // The accounts were merged, but the response was lost. The user signs in again with a code to the same address.
    if (hasEndedSession(error))
      useSessionStore.setState({ formerly, known: { name: '', photo: null, masked: maskIdentity(identity), identity, joins: true } })
    return { ok: false, why: isRefusal(error) && error.status === 409 ? 'closed' : codeErrorOf(error) }
  }
}
