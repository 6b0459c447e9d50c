import { retryUntilSuccess } from '#/core/net/connection/retry'
import { dedupe } from '#/core/net/request/dedupe'
import { isSampleId } from '#/core/net/request/sampleIds'
import { isFirstMessage } from '#/messages/store/firstMessages'
import { refreshThreads } from '#/messages/store/list/sync'
import { isCapped, threadWith, useCapLeft, useMessages } from '#/messages/store/messagesStore'
import { openThreadWith } from '#/messages/store/openThreadWith'
import { syncThread } from '#/messages/store/receive/readMessages'
import type { PersonId } from '#/people/person'
import { type GameId, gameOf } from '../games'
import type { GameInvite } from '../hub/hubStore'
import { INVITE_ERROR, type InviteRefusal } from './inviteCalls'
import { useGameInvitesSent } from './invitesSentStore'

/** Whether an invitation also counts as one of the conversations that the user may start today. */
export function useCountsAsNewChat(personId: PersonId): boolean {
  const left = useCapLeft()
  const isFirst = useMessages(({ threads }) => {
    const thread = threadWith(threads, personId)
    return !thread || isFirstMessage(thread)
  })
  return isFirst && left > 0 && Number.isFinite(left) && !isSampleId(personId)
}

export type InviteError = (typeof INVITE_ERROR)[InviteRefusal]

/** Invites a person, and shows the invitation in their conversation, once for several taps. Returns a message if that failed. */
export const inviteToGame = dedupe(async (personId: PersonId, game: GameId): Promise<InviteError | null> => {
  const outcome = await useGameInvitesSent.getState().send(personId, game)
  if (outcome && !outcome.ok) return INVITE_ERROR[outcome.why]
  if (threadWith(useMessages.getState().threads, personId)?.blocked) return null
  await openThreadWith(personId)
  const thread = threadWith(useMessages.getState().threads, personId)
  // The invitation has been sent, even if there is no conversation to show it in, or no new one can begin today.
  if (thread && !isCapped(thread))
    useMessages
      .getState()
      .send(thread.id, '', { game: { game: gameOf(game)?.linkName ?? game, state: 'invite', inviteId: outcome?.invite.id } })
  return null
})

/** Also answers an invitation's card in the conversation, after the user has answered the invitation elsewhere. */
export async function answerInChat({ id, from }: GameInvite, state: 'accepted' | 'declined'): Promise<void> {
  const findThread = () => from && threadWith(useMessages.getState().threads, from.id)
  // Right after a start, the conversations may not have loaded yet.
  if (from && !findThread()) await refreshThreads()
  const threadId = findThread()?.id
  // Only the newest messages show whether the card is there and still unanswered.
  if (threadId === undefined) return
  await retryUntilSuccess(() => !findThread() || syncThread(threadId))
  // An answer carries the invitation's id, too.
  const card = findThread()?.messages.findLast(({ game }) => game?.inviteId === id)?.game
  if (card?.state === 'invite') useMessages.getState().send(threadId, '', { game: { game: card.game, state, inviteId: id } })
}
