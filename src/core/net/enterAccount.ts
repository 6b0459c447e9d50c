import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { maskIdentity, type SignInIdentity } from './identity'
import { serverNow } from './serverClock'
import { type KnownAccount, namesOf, readIdentity, SIGNED_OUT, useSessionStore } from './sessionStore'
import { storeTokens, type TokenPair } from './tokens'
import { changeVisit } from './visit'

/** The account that a reply lets this device into. */
export interface Entry {
  tokens: TokenPair
  userId: string
  username: string
  name: string
  photo: string | null
  /** The address or number by which the person came. */
  identity: SignInIdentity | null
  /** One of the account's own, which may be another. */
  contact: SignInIdentity | null
  /** The account was made just now. */
  fresh: boolean
  /** The one before has become one with it, so posts that weren't published yet go there too. */
  joined?: boolean
}

/** Null for a reply that signs nobody in. */
export function readEntry(reply: unknown): Entry | null {
  const { token, refresh_token, user: account, identity, fresh } = fieldsOf(reply)
  const user = fieldsOf(account)
  const userId = numberOf(user.id) ?? textOf(user.id)
  if (!textOf(token) || !userId) return null
  const { phone, email } = fieldsOf(user.identity)
  const came = readIdentity(identity)
  return {
    tokens: { token: token as string, refresh_token: textOf(refresh_token) },
    userId: String(userId),
    username: textOf(user.username) ?? '',
    name: textOf(user.name) ?? '',
    photo: textOf(user.avatar),
    identity: came,
    contact: readIdentity({ channel: 'phone', value: phone }) ?? readIdentity({ channel: 'email', value: email }) ?? came,
    fresh: fresh === true,
  }
}

/** What the phone remembers of an account. It stays on the screen of a signed-out phone, so it never shows the whole address. */
export const knownOf = ({ name, photo, username, identity, contact }: Entry): KnownAccount => ({
  name,
  photo,
  masked: contact ? maskIdentity(contact) : username,
  identity,
})

/** The one way into an account: its tokens, the session and whose data is kept here change together. */
export function enterAccount(entry: Entry): Promise<void> {
  const { tokens, userId, username, identity, fresh, joined } = entry
  const { known: before, signIn } = useSessionStore.getState()
  const isSame = before?.identity?.value === identity?.value
  const { name, photo, masked } = knownOf(entry)
  // Without an address or number the phone would take the account for a guest's, and lead there.
  const known = identity && {
    name: name || (isSame && before?.name) || '',
    photo: photo ?? ((isSame && before?.photo) || null),
    masked,
    identity,
  }
  return changeVisit(() => {
    const formerly = namesOf()
    void storeTokens(tokens)
    signIn(userId, identity, known, username, fresh)
    if (joined) useSessionStore.setState({ formerly })
  })
}

/** The same for a guest, whose phone goes on remembering the account before. */
export const enterGuestAccount = ({ tokens, userId, username }: Entry): Promise<void> =>
  changeVisit(() => {
    void storeTokens(tokens)
    useSessionStore.setState(({ userId: before, known, guestAt, ...mine }) => ({
      ...(before === userId ? mine : SIGNED_OUT),
      known,
      userId,
      username,
      guestAt: guestAt ?? serverNow(),
      endedAt: null,
    }))
  })
