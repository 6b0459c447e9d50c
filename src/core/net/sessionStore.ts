import { create } from 'zustand'
import { changeOwner, isNumbered, kept, keptOwner } from '#/lib/keptStore'
import { fieldsOf, textOf } from '#/lib/readFields'
import { listed, number, oneOf, orNull, shaped, text } from '#/lib/shapes'
import { maskIdentity, type SignInIdentity } from './identity'
import { serverNow } from './serverClock'
import { hasSession } from './tokens'

/** The account that this device offers at the next sign-in. */
export interface KnownAccount {
  name: string
  photo: string | null
  /** The identity as it is shown. */
  masked: string
  identity: SignInIdentity | null
  guest?: boolean
}

interface Session {
  userId: string | null
  identity: SignInIdentity | null
  known: KnownAccount | null
  /** When this device entered as a guest. */
  guestAt: number | null
  username: string | null
  usernameChangedAt: number | null
  recovery: SignInIdentity | null
  recoveryAt: number | null
  telegram: string | null
  telegramAt: number | null
  /** When the server ended the session of this device, which the next sign-in explains. */
  endedAt: number | null
  /** The phone was told to forget its account: until somebody signs in again, it isn't recognised as anybody's. */
  forgets: true | null
  /** Under which names the same person was here as a guest: what was kept for those is theirs. */
  formerly: string[] | null
}

interface SessionState extends Session {
  /** `isNew`: the account was made just now, so that a guest may bring something along. */
  signIn: (userId: string, identity: SignInIdentity | null, known: KnownAccount | null, username: string | null, isNew?: boolean) => void
  setUsername: (username: string) => void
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
}

export function readIdentity(value: unknown): SignInIdentity | null {
  const { channel, value: address } = fieldsOf(value)
  return (channel === 'email' || channel === 'phone') && textOf(address) ? { channel, value: address as string } : null
}

/** As the server or an older entry has it. */
export function readKnown(value: unknown): KnownAccount | null {
  if (!value || typeof value !== 'object') return null
  const { name, photo, masked, identity, guest } = fieldsOf(value)
  return {
    name: textOf(name) ?? '',
    photo: textOf(photo),
    masked: textOf(masked) ?? '',
    identity: readIdentity(identity),
    ...(guest === true && { guest }),
  }
}

/**
 * What a guest takes into the account that they make, by the names of the entries. Where that is the guest's own account, going on,
 * nothing changes at all; this is for a server that answers with a fresh one.
 */
const GUEST_TAKES: readonly string[] = [
  ...['kv.profile', 'kv.quickstart', 'kv.privacy', 'kv.chat', 'kv.notifications', 'kv.deckFilters', 'kv.explore.settings'],
  ...['kv.pending', 'kv.referral', 'kv.support', 'kv.history', 'kv.ludo.match', 'kv.blocks'],
]

/** Who has no account yet has only met samples, whose numbers are other people's at the server. */
const guestTakes = () => GUEST_TAKES.filter((entry) => hasAccount() || !isNumbered(entry))

export const isGuestTaking = (entry: string): boolean => GUEST_TAKES.includes(entry)

/** What this phone calls a guest who has no account yet: by when they came in. */
export const guestName = ({ guestAt }: Session = useSessionStore.getState()): string | null =>
  guestAt === null ? null : `guest ${guestAt}`

/** Every name under which something can have been kept for this person. */
export function namesOf(session: Session = useSessionStore.getState()): string[] {
  const names = [session.userId, guestName(session), ...(session.formerly ?? [])]
  return [...new Set(names.filter((name) => name !== null))]
}

/** Who the person is on this device. Signed in, for the screens, means `userId` or `guestAt`. */
export const useSessionStore = create<SessionState>()(
  kept(
    (set, get) => ({
      ...SIGNED_OUT,
      signIn: (userId, identity, known, username, isNew = false) => {
        const isAnother = keptOwner() !== userId
        const before = get()
        const isBrought = isNew && before.guestAt !== null
        const formerly = isAnother && !isBrought ? null : namesOf(before)
        changeOwner(userId, isBrought ? guestTakes() : [])
        set({ ...(isAnother && SIGNED_OUT), userId, identity, known, username, formerly, guestAt: null, endedAt: null, forgets: null })
      },
      setUsername: (username) => set({ username, usernameChangedAt: serverNow() }),
      setIdentity: (identity) => set(({ known }) => ({ identity, known: known && { ...known, identity, masked: maskIdentity(identity) } })),
      setRecovery: (recovery) => set({ recovery, recoveryAt: recovery && serverNow() }),
      setTelegram: (telegram, linkedAt) => set({ telegram, telegramAt: telegram === null ? null : (linkedAt ?? serverNow()) }),
      forgetDevice: () => set({ known: null }),
      remember: (known) => set({ known }),
      enterAsGuest: (username, userId) =>
        set((mine) => ({
          guestAt: mine.guestAt ?? serverNow(),
          username: mine.username ?? username,
          userId: mine.userId ?? userId,
          endedAt: null,
        })),
      adoptId: (userId) => set((mine) => ({ userId: mine.userId ?? userId })),
    }),
    {
      name: 'kv.session',
      whose: 'phone',
      read: shaped({
        userId: orNull(text),
        identity: readIdentity,
        known: readKnown,
        guestAt: orNull(number),
        username: orNull(text),
        usernameChangedAt: orNull(number),
        recovery: readIdentity,
        recoveryAt: orNull(number),
        telegram: orNull(text),
        telegramAt: orNull(number),
        endedAt: orNull(number),
        forgets: orNull(oneOf([true])),
        formerly: orNull(listed(text)),
      }),
    },
  ),
)

/** As whom the server knows this phone now. Null: as nobody, or that session is over. */
export const signedInAs = (): string | null => (hasSession() ? useSessionStore.getState().userId : null)

/** A guest whose account is made when the network returns. */
const GUEST_TO_BE = 'guest'

/** Also while its session is over, until somebody else comes. A guest has one as soon as a server was found. */
export const hasAccount = (): boolean => ![null, GUEST_TO_BE].includes(keptOwner())

/** Whose things this phone keeps when this account is entered. `guest`: of whoever it is made for, who takes along what they can. */
export function whoseThings(userId: string, isNew: boolean): 'own' | 'guest' | 'another' {
  if (keptOwner() === null || keptOwner() === userId) return 'own'
  if (!isNew || useSessionStore.getState().guestAt === null) return 'another'
  return hasAccount() ? 'guest' : 'own'
}

/** By whatever way another account has come, what is kept becomes its own, and nothing of the one before stays. */
function keepOwnerInStep({ userId, guestAt }: Session): void {
  const id = userId ?? (guestAt ? GUEST_TO_BE : null)
  if (id) changeOwner(id, guestAt && keptOwner() === GUEST_TO_BE ? 'all' : [])
}
useSessionStore.subscribe(keepOwnerInStep)
keepOwnerInStep(useSessionStore.getState())
