import { create } from 'zustand'
import { runAtServerTime } from '#/core/clock/runAtServerTime'
import { serverNow } from '#/core/clock/serverClock'
import { bilingual } from '#/core/i18n/bilingual'
import type { Bilingual } from '#/core/i18n/locale'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf, optionalList } from '#/lib/readFields'

export interface Appeal {
  /** The server's id; negative while the appeal exists only on this phone. */
  id: number
  /** 0 for an appeal of the ban, null for a reply to a notice. */
  sanctionId: number | null
  noticeId?: number
  body: string
  createdAt: number
  status: 'open' | 'upheld' | 'rejected'
  reply?: Bilingual | null
}

/** A blocked feature. The scope `all` blocks every feature. */
export interface Sanction {
  id: number
  scope: string
  reason: string
  reasonText?: Bilingual | null
  startsAt: number
  /** null: no end date. */
  endsAt: number | null
  revokedAt?: number | null
  appeal?: Appeal | null
}

export interface AccountNotice {
  id: number
  kind: string
  title?: Bilingual
  body?: Bilingual
  createdAt: number
  seenAt?: number | null
  ackedAt?: number | null
  clearedAt?: number | null
  /** The record that the notice refers to. */
  ref?: { kind: string; id: number | string } | null
  sanctionId?: number | null
  appeal?: Appeal | null
}

export interface BanInfo {
  at: number
  reason: string
  /** null: permanent. */
  until: number | null
  appealToken: string | null
  reasonText?: Bilingual | null
  appeal?: Appeal | null
}

/** The server may leave out the end, and sends the moderator's words as a plain text or in both languages. */
const readSanction = (sanction: Sanction): Sanction => {
  const { endsAt = null, reasonText } = sanction
  return { ...sanction, endsAt, reasonText: typeof reasonText === 'string' ? bilingual(reasonText) : reasonText }
}

/** The server may not know yet that the user has read a notice. */
function keepLocalMarks(notice: AccountNotice, stored: readonly AccountNotice[]): AccountNotice {
  const { seenAt, ackedAt } = stored.find(({ id }) => id === notice.id) ?? {}
  return { ...notice, seenAt: notice.seenAt ?? seenAt, ackedAt: notice.ackedAt ?? ackedAt }
}

/** Each change of the list sends again what a restriction has refused, so an equal list from the server changes nothing. */
function updateSanctions(known: Sanction[], received: readonly Sanction[] | null = null): Sanction[] {
  const sanctions = received?.map(readSanction) ?? known
  return JSON.stringify(sanctions) === JSON.stringify(known) ? known : sanctions
}

interface Standing {
  sanctions: Sanction[]
  /** While this is set, the user can't use the app. It is removed automatically at its end. */
  banned: BanInfo | null
  notices: AccountNotice[]
}

interface AccountState extends Standing {
  /** Applies the server's data. `banned: null` lifts a ban; missing fields stay unchanged. */
  hydrate: (standing: { [Field in keyof Standing]?: Standing[Field] | null }) => void
  ack: (id: number) => void
  seen: (ids: number[]) => void
  attachAppeal: (target: { sanctionId: number } | { noticeId: number }, appeal: Appeal | null) => void
  appealBan: (text: string) => void
  setBanned: (banned: BanInfo | null) => void
  clear: () => void
}

const MAX_APPEAL = 1000

let lastLocalId = 0
export const localAppeal = (sanctionId: number, text: string): Appeal => ({
  id: --lastLocalId,
  sanctionId,
  body: text.trim().slice(0, MAX_APPEAL),
  createdAt: serverNow(),
  status: 'open',
})

const updateById = <T extends { id: number }>(items: T[], id: number, fields: (item: T) => Partial<T>): T[] =>
  items.map((item) => (item.id === id ? { ...item, ...fields(item) } : item))

export const useAccountStore = create<AccountState>()(
  persisted(
    (set) => ({
      sanctions: [],
      banned: null,
      notices: [],
      hydrate: (standing) =>
        set((state) => ({
          sanctions: updateSanctions(state.sanctions, standing.sanctions),
          notices: standing.notices?.map((notice) => keepLocalMarks(notice, state.notices)) ?? state.notices,
          banned: standing.banned === undefined ? state.banned : standing.banned,
        })),
      ack: (id) =>
        set(({ notices }) => ({
          notices: updateById(notices, id, ({ seenAt }) => ({ ackedAt: serverNow(), seenAt: seenAt ?? serverNow() })),
        })),
      seen: (ids) =>
        set(({ notices }) => ({
          notices: notices.map((notice) => (ids.includes(notice.id) ? { ...notice, seenAt: notice.seenAt ?? serverNow() } : notice)),
        })),
      attachAppeal: (target, appeal) =>
        set(({ sanctions, notices }) =>
          'sanctionId' in target
            ? { sanctions: updateById(sanctions, target.sanctionId, () => ({ appeal })) }
            : { notices: updateById(notices, target.noticeId, () => ({ appeal })) },
        ),
      appealBan: (text) => set(({ banned }) => (banned && !banned.appeal ? { banned: { ...banned, appeal: localAppeal(0, text) } } : {})),
      setBanned: (banned) => set({ banned }),
      clear: () => set({ sanctions: [], banned: null, notices: [] }),
    }),
    {
      name: 'kv.account',
      scope: 'account',
      read: ({ sanctions, notices, banned }) => ({
        sanctions: optionalList<Sanction>(sanctions, 'object').map(readSanction),
        notices: optionalList<AccountNotice>(notices, 'object'),
        banned: numberOf(fieldsOf(banned).at) === null ? null : (banned as BanInfo),
      }),
    },
  ),
)

/** All active sanctions of any scope. */
export const activeSanctions = (sanctions: readonly Sanction[], now = serverNow()): Sanction[] =>
  sanctions.filter(({ revokedAt, startsAt, endsAt }) => !revokedAt && startsAt <= now && (endsAt === null || endsAt > now))

export const isSanctionActive = (sanction: number): boolean =>
  activeSanctions(useAccountStore.getState().sanctions).some(({ id }) => id === sanction)

/** The sanction that blocks this scope the longest. */
export function activeSanction(sanctions: readonly Sanction[], scope: string, now = serverNow()): Sanction | null {
  let longest: Sanction | null = null
  for (const sanction of activeSanctions(sanctions, now)) {
    if (sanction.scope !== scope && sanction.scope !== 'all') continue
    const { endsAt } = sanction
    if (!longest || endsAt === null || (longest.endsAt !== null && endsAt > longest.endsAt)) longest = sanction
  }
  return longest
}

export const useActiveSanction = (scope: string): Sanction | null => useAccountStore(({ sanctions }) => activeSanction(sanctions, scope))

/** Changes the list, so that whatever depends on a restriction looks again. */
const whenOver = runAtServerTime(() => useAccountStore.setState(({ sanctions }) => ({ sanctions: [...sanctions] })))

function endInTime({ sanctions, banned }: AccountState): void {
  const ends = [banned?.until, ...activeSanctions(sanctions).map(({ endsAt }) => endsAt)].filter((end) => typeof end === 'number')
  // By the server's clock. Many phones are an hour off, and the server would ban a user again who returns too early.
  if (banned?.until && banned.until <= serverNow()) useAccountStore.setState({ banned: null })
  else whenOver(ends.length ? Math.min(...ends) : null)
}
useAccountStore.subscribe(endInTime)
endInTime(useAccountStore.getState())
