import { fieldsOf, textOf } from '#/lib/readFields'
import { anyReply, isRefusal } from './apiClient'
import { hasEndedSession } from './deleteAccount'
import { enterAccount, readEntry } from './enterAccount'
import { maskIdentity, type SignInIdentity } from './identity'
import { namesOf, useSessionStore } from './sessionStore'
import { type CodeFault, type CodeRequestOutcome, codeFaultOf, forgetSentCode, postFromPhone, requestCode } from './signInApi'

/** Sends a code to an address or number that the user wants to add. */
export const requestChannelCode = (identity: SignInIdentity): Promise<CodeRequestOutcome> => requestCode('/me/channel/request', identity)

export type ChannelOutcome =
  | { ok: true; merged: false }
  /** The identity belonged to another account, and this device is now signed in to it. */
  | { ok: true; merged: true; userId: string; username: string; identity: SignInIdentity; name: string; photo: string | null }
  | { ok: false; why: CodeFault | 'closed' }

export async function verifyChannelCode(identity: SignInIdentity, code: string): Promise<ChannelOutcome> {
  const formerly = namesOf()
  try {
    const asked = { identity: identity.value, code }
    const reply = fieldsOf(await postFromPhone('/me/channel/verify', asked, { once: 'ever', isAnswer: anyReply }))
    forgetSentCode()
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
    // The accounts were merged, but the response was lost. The user signs in again with a code to the same address.
    if (hasEndedSession(error))
      useSessionStore.setState({ formerly, known: { name: '', photo: null, masked: maskIdentity(identity), identity, joins: true } })
    return { ok: false, why: isRefusal(error) && error.status === 409 ? 'closed' : codeFaultOf(error) }
  }
}
