import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { maskIdentity, type SignInIdentity } from './identity'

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
}

interface SessionState extends Session {
  signIn: (userId: string, identity: SignInIdentity | null, known: KnownAccount | null, username: string | null) => void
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
}

/** Who the person is on this device. Signed in, for the screens, means `userId` or `guestAt`. */
export const useSessionStore = create<SessionState>()(
  kept(
    (set) => ({
      ...SIGNED_OUT,
      signIn: (userId, identity, known, username) => set({ userId, identity, known, username, guestAt: null }),
      setUsername: (username) => set({ username, usernameChangedAt: Date.now() }),
      setIdentity: (identity) => set(({ known }) => ({ identity, known: known && { ...known, identity, masked: maskIdentity(identity) } })),
      setRecovery: (recovery) => set({ recovery, recoveryAt: recovery && Date.now() }),
      setTelegram: (telegram, linkedAt) => set({ telegram, telegramAt: telegram === null ? null : (linkedAt ?? Date.now()) }),
      forgetDevice: () => set({ known: null }),
      remember: (known) => set({ known }),
      enterAsGuest: (username, userId) =>
        set((mine) => ({ guestAt: mine.guestAt ?? Date.now(), username: mine.username ?? username, userId: mine.userId ?? userId })),
      adoptId: (userId) => set((mine) => ({ userId: mine.userId ?? userId })),
    }),
    { name: 'kv.session' },
  ),
)
