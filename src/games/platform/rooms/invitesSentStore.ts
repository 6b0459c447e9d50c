import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { isSampleId } from '#/core/net/request/sampleIds'
import { persisted } from '#/core/storage/persistedStore'
import { fields, number, object, record, string } from '#/lib/schema'
import { HOUR } from '#/lib/time'
import { type InviteOutcome, sendGameInvite } from './inviteCalls'

export const INVITE_COOLDOWN_MS = HOUR

interface SentInvite {
  personId: number
  game: string
  at: number
}
/** By the id of the invited person. */
type SentInvites = Record<number, SentInvite>

interface InvitesSent {
  sent: SentInvites
  /** Null for a sample person, to whom nothing is sent. */
  send: (personId: number, game: string) => Promise<InviteOutcome | null>
}

/** A user can invite the same person only once an hour. */
export const canInviteAgain = (sent: SentInvites, personId: number, now = serverNow()): boolean => {
  const last = sent[personId]
  return !last || Math.abs(now - last.at) >= INVITE_COOLDOWN_MS
}

/** The people whom the user has invited, with the time of the last invitation. */
export const useGameInvitesSent = create<InvitesSent>()(
  persisted(
    (set, get) => ({
      sent: {},
      send: async (personId, game) => {
        const recordInvite = (at = serverNow()) => set({ sent: { ...withoutExpired(get().sent), [personId]: { personId, game, at } } })
        const outcome = isSampleId(personId) ? null : await sendGameInvite(personId, game)
        if (!outcome || outcome.ok) recordInvite()
        // The server also knows invitations from the user's other phones.
        else if (outcome.why === 'cooldown')
          recordInvite(
            serverNow() - INVITE_COOLDOWN_MS + Math.min(INVITE_COOLDOWN_MS, (outcome.retryAfter ?? Number.POSITIVE_INFINITY) * 1000),
          )
        return outcome
      },
    }),
    { name: 'kv.gameInvites', scope: 'account', read: fields({ sent: record(object({ personId: number, game: string, at: number })) }) },
  ),
)

const withoutExpired = (sent: SentInvites): SentInvites =>
  Object.fromEntries(Object.entries(sent).filter(([, { at }]) => elapsedSince(at) < INVITE_COOLDOWN_MS))
