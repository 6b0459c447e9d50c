import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { maskIdentity, type SignInIdentity } from '#/core/signIn/identity'
import { changeOwner, persisted, storedOwner } from '#/core/storage/persistedStore'
import { fieldsOf, isMap, textOf } from '#/lib/readFields'
import { array, fields, nullable, number, oneOf, string } from '#/lib/schema'
import { hasSession } from './tokens'

/** The account that this device offers at the next sign-in. */
export interface KnownAccount {
  name: string
  photo: string | null
  /** The partly hidden identity for display. */
  masked: string
  identity: SignInIdentity | null
  guest?: boolean
  /** The last account was merged into this one, but the phone didn't get the answer. */
  joins?: true
}

interface Session {
  userId: string | null
  identity: SignInIdentity | null
  known: KnownAccount | null
  /** When a guest entered on this device. */
  guestAt: number | null
  username: string | null
  usernameChangedAt: number | null
  recovery: SignInIdentity | null
  recoveryAt: number | null
  telegram: string | null
  telegramAt: number | null
  /** When the server ended this device's session. The next sign-in explains it. */
  endedAt: number | null
  /** The phone was told to forget its account, so none is offered until the next sign-in. */
  forgets: true | null
  /** Former names of the same user as a guest. Data stored under them belongs to this user. */
  formerly: string[] | null
  /** The last sign-in on this phone has created the account. */
  isNew: true | null
}

interface SessionState extends Session {
  /** The last known account that opens with a phone number. Nobody can type a number to sign in, so it is offered after other accounts. */
  byNumber: KnownAccount | null
  /** `isNew`: the account was just created, so a guest's data may move to it. */
  signIn: (userId: string, identity: SignInIdentity | null, known: KnownAccount | null, username: string | null, isNew?: boolean) => void
  setUsername: (username: string) => void
  /** An account with an address isn't a guest's. */
  setIdentity: (identity: SignInIdentity) => void
  setRecovery: (identity: SignInIdentity | null) => void
  setTelegram: (username: string | null, linkedAt?: number | null) => void
  forgetDevice: () => void
  remember: (known: KnownAccount) => void
  enterAsGuest: (username: string | null, userId: string | null) => void
  adoptId: (userId: string) => void
}

export const SIGNED_OUT: Session = {
  userId: null,
  identity: null,
  known: null,
  guestAt: null,
  username: null,
  usernameChangedAt: null,
  recovery: null,
  recoveryAt: null,
  telegram: null,
  telegramAt: null,
  endedAt: null,
  forgets: null,
  formerly: null,
  isNew: null,
}

export function parseIdentity(value: unknown): SignInIdentity | null {
  const { channel, value: address } = fieldsOf(value)
  return (channel === 'email' || channel === 'phone') && textOf(address) ? { channel, value: address as string } : null
}

/** Parses a known account from the server or from an older stored entry. */
export function parseKnownAccount(value: unknown): KnownAccount | null {
  if (!isMap(value)) return null
  const { name, photo, masked, identity, guest, joins } = fieldsOf(value)
  return {
    name: textOf(name) ?? '',
    photo: textOf(photo),
    masked: textOf(masked) ?? '',
    identity: parseIdentity(identity),
    ...(guest === true && { guest }),
    ...(joins === true && { joins }),
  }
}

/** The phone's name for a guest without an account: the time of entry. */
export const guestName = ({ guestAt }: Session = useSessionStore.getState()): string | null =>
  guestAt === null ? null : `guest ${guestAt}`

/** All names under which data of this user may be stored. */
export function namesOf(session: Session = useSessionStore.getState()): string[] {
  const names = [session.userId, guestName(session), ...(session.formerly ?? [])]
  return [...new Set(names.filter((name) => name !== null))]
}

/** The identity of the user on this device. For screens, signed in means that `userId` or `guestAt` is set. */
export const useSessionStore = create<SessionState>()(
  persisted(
    (set, get) => ({
      ...SIGNED_OUT,
      byNumber: null,
      signIn: (userId, identity, known, username, isNew = false) => {
        const isAnother = storedOwner() !== userId
        const before = get()
        const isBrought = isNew && before.guestAt !== null
        const formerly = isAnother && !isBrought ? null : namesOf(before)
        changeOwner(userId, !isBrought ? 'another' : hasAccount() ? 'guest' : 'newcomer')
        set({
          ...(isAnother && SIGNED_OUT),
          userId,
          identity,
          known,
          username,
          formerly,
          isNew: isNew || null,
          guestAt: null,
          endedAt: null,
          forgets: null,
        })
      },
      setUsername: (username) => set({ username, usernameChangedAt: serverNow() }),
      setIdentity: (identity) =>
        set((before) => {
          // While a guest uses the phone, it remembers an earlier account.
          const { name = '', photo = null } = (before.guestAt === null && before.known) || {}
          const known = { name, photo, masked: maskIdentity(identity), identity }
          const byNumber = otherByNumber(before.identity)
          return { identity, known, byNumber, guestAt: null, forgets: null, formerly: namesOf(before) }
        }),
      setRecovery: (recovery) => set({ recovery, recoveryAt: recovery && serverNow() }),
      setTelegram: (telegram, linkedAt) => set({ telegram, telegramAt: telegram === null ? null : (linkedAt ?? serverNow()) }),
      forgetDevice: () => set({ known: null, byNumber: null }),
      remember: (known) => set({ known }),
      enterAsGuest: (username, userId) =>
        set((state) => ({
          guestAt: state.guestAt ?? serverNow(),
          username: state.username ?? username,
          userId: state.userId ?? userId,
          endedAt: null,
        })),
      adoptId: (userId) => set((state) => ({ userId: state.userId ?? userId })),
    }),
    {
      name: 'kv.session',
      scope: 'phone',
      read: fields({
        userId: nullable(string),
        identity: parseIdentity,
        known: parseKnownAccount,
        byNumber: parseKnownAccount,
        guestAt: nullable(number),
        username: nullable(string),
        usernameChangedAt: nullable(number),
        recovery: parseIdentity,
        recoveryAt: nullable(number),
        telegram: nullable(string),
        telegramAt: nullable(number),
        endedAt: nullable(number),
        forgets: nullable(oneOf([true])),
        formerly: nullable(array(string)),
        isNew: nullable(oneOf([true])),
      }),
    },
  ),
)

/** The account that opens with a phone number, unless it is the one with this identity. */
export function otherByNumber(identity: SignInIdentity | null | undefined): KnownAccount | null {
  const { byNumber } = useSessionStore.getState()
  return byNumber?.identity?.value === identity?.value ? null : byNumber
}

function keepByNumber({ known, byNumber }: SessionState): void {
  if (known?.identity?.channel === 'phone' && known !== byNumber) useSessionStore.setState({ byNumber: known })
}
useSessionStore.subscribe(keepByNumber)
keepByNumber(useSessionStore.getState())

/** Whether the user signs in by phone number and has no recovery email, so that they couldn't get a code on another phone. */
export const needsRecovery = ({ identity, recovery }: Pick<Session, 'identity' | 'recovery'>): boolean =>
  identity?.channel === 'phone' && !recovery

export const isGuest = ({ guestAt }: Pick<Session, 'guestAt'> = useSessionStore.getState()): boolean => guestAt !== null

/** The account with which the server knows this phone now. Null: none, or the session has ended. */
export const currentAccountId = (): string | null => (hasSession() ? useSessionStore.getState().userId : null)

/** Whether this address belongs to the account into which the last one was merged. */
export function isMergedAccount(address: SignInIdentity | null): boolean {
  const { known } = useSessionStore.getState()
  return !!known?.joins && known.identity?.value === address?.value
}

/** A guest whose account will be created when the network returns. */
const GUEST_TO_BE = 'guest'

/** Also true after the session has ended, until another user signs in. Guests have an account as soon as a server was reached. */
export const hasAccount = (): boolean => ![null, GUEST_TO_BE].includes(storedOwner())

/**
 * The relation of the stored data to the account that is about to sign in. `guest`: a guest's data, parts of which move to the new account.
 */
export function relateStoredData(userId: string, isNew: boolean): 'own' | 'guest' | 'another' {
  if (storedOwner() === null || storedOwner() === userId) return 'own'
  if (!isNew || useSessionStore.getState().guestAt === null) return 'another'
  return hasAccount() ? 'guest' : 'own'
}

/** Whenever the account changes, the stored data changes its owner, and nothing of the previous account stays. */
function syncStoredOwner({ userId, guestAt }: Session): void {
  const id = userId ?? (guestAt ? GUEST_TO_BE : null)
  if (!id) return
  if (guestAt && storedOwner() === GUEST_TO_BE) changeOwner(id, 'newcomer', true)
  else changeOwner(id)
}
useSessionStore.subscribe(syncStoredOwner)
syncStoredOwner(useSessionStore.getState())
