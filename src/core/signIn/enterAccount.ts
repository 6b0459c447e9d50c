import { serverNow } from '#/core/clock/serverClock'
import { changeSession } from '#/core/session/sessionChange'
import { isMergedAccount, type KnownAccount, namesOf, parseIdentity, SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { storeTokens, type TokenPair } from '#/core/session/tokens'
import { phoneKey } from '#/core/storage/persistedStore'
import { removeText } from '#/core/storage/storedText'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { maskIdentity, type SignInIdentity } from './identity'

/** The account of a successful sign-in. */
export interface Entry {
  tokens: TokenPair
  userId: string
  username: string
  name: string
  photo: string | null
  /** The address or number that the user signed in with. */
  identity: SignInIdentity | null
  /** An address or number of the account, which may be a different one. */
  contact: SignInIdentity | null
  /** The account was just created. */
  fresh: boolean
  /** The previous account was merged into it, so unpublished posts move there too. */
  joined?: boolean
}

/** Null if the response contains no sign-in. */
export function parseSignIn(response: unknown): Entry | null {
  const { token, refresh_token, user: account, identity, fresh } = fieldsOf(response)
  const user = fieldsOf(account)
  const userId = numberOf(user.id) ?? textOf(user.id)
  if (!textOf(token) || !userId) return null
  const { phone, email } = fieldsOf(user.identity)
  const came = parseIdentity(identity)
  return {
    tokens: { token: token as string, refresh_token: textOf(refresh_token) },
    userId: String(userId),
    username: textOf(user.username) ?? '',
    name: textOf(user.name) ?? '',
    photo: textOf(user.avatar),
    identity: came,
    contact: parseIdentity({ channel: 'phone', value: phone }) ?? parseIdentity({ channel: 'email', value: email }) ?? came,
    fresh: fresh === true,
  }
}

/** The data that the phone keeps of an account. A signed-out phone displays it, so it never contains the full address. */
export const toKnownAccount = ({ name, photo, username, identity, contact }: Entry): KnownAccount => ({
  name,
  photo,
  masked: contact ? maskIdentity(contact) : username,
  identity,
})

/** The only way to sign in: tokens, session and the owner of the stored data change together. */
export function enterAccount(entry: Entry): Promise<void> {
  const { tokens, userId, username, fresh } = entry
  const identity = entry.identity ?? entry.contact
  const { known: before, signIn } = useSessionStore.getState()
  const isSame = before?.identity?.value === identity?.value
  const { name, photo, masked } = toKnownAccount(entry)
  // Without an address or number, the phone would treat the account as a guest's.
  const known = identity && {
    name: name || (isSame && before?.name) || '',
    photo: photo ?? ((isSame && before?.photo) || null),
    masked,
    identity,
  }
  const joined = entry.joined || isMergedAccount(identity)
  return changeSession(() => {
    const formerly = namesOf()
    void storeTokens(tokens)
    signIn(userId, identity, known, username, fresh)
    if (joined) useSessionStore.setState({ formerly })
  })
}

/**
 * The idempotency key of the request for a guest account. It stays until the account is stored, because the server would offer the account
 * of a lost response to the next request as somebody else's.
 */
export const GUEST_REQUEST = phoneKey('kv.guest')

/** Signs in a guest. The phone still remembers the previous account. */
export const enterGuestAccount = ({ tokens, userId, username, fresh }: Entry): Promise<void> =>
  changeSession(() => {
    removeText(GUEST_REQUEST)
    void storeTokens(tokens)
    useSessionStore.setState(({ userId: before, known, guestAt, ...rest }) => ({
      ...(before === userId ? rest : SIGNED_OUT),
      known,
      userId,
      username,
      guestAt: guestAt ?? serverNow(),
      endedAt: null,
      isNew: fresh || null,
    }))
  })
