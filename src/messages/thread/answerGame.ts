import { create } from 'zustand'
import { hasSession } from '#/core/session/tokens'
import { resetPerUser } from '#/core/storage/persistedStore'
import { gamePagePath, lobbyPath, matchPath, tablePath } from '#/games/platform/gamePaths'
import { gameIdOf, gameOf } from '#/games/platform/games'
import { gamesState } from '#/games/platform/hub/hubStore'
import { announceMatch, registerMatchOpener } from '#/games/platform/lobby/announceMatch'
import type { GameMatch } from '#/games/platform/match/gameMatch'
import { stashMatch } from '#/games/platform/match/stashedMatch'
import { ACCEPT_ERROR, acceptGameInvite, declineGameInvite } from '#/games/platform/rooms/inviteCalls'
import type { ChatGame, ChatMessage } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { threadById } from '#/messages/store/threads'
import type { Person } from '#/people/person'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { chatNotice } from './chatNotice'
import { useEndedInvites } from './endedInvites'

/** The ids of the invitations whose answer is pending. They can't be answered again, also on another screen. */
export const usePendingAnswers = create<{ ids: readonly number[] }>(() => ({ ids: [] }))
resetPerUser(usePendingAnswers, 'account')

interface GameAnswer {
  threadId: number
  message: ChatMessage
  answer: 'accept' | 'decline'
  navigate: (path: string) => void
  /** Called when a quiz is accepted without an account. The user then invites the other person instead. */
  onQuiz: () => void
}

/** The match that an accepted invitation has started, as long as it is running. Of several with the same person, the newest. */
export function runningMatch({ game, state }: ChatGame, { id }: Pick<Person, 'id'>, { active } = gamesState()): string | undefined {
  const theirs = active?.filter((match) => match.opponent.id === id && match.game === gameIdOf(game)) ?? []
  return state === 'accepted' ? theirs.sort((a, b) => Number(b.id) - Number(a.id))[0]?.id : undefined
}

/** Answers an invitation to a game, and posts the answer in the conversation. */
export async function answerGame(options: GameAnswer): Promise<void> {
  const id = options.message.game?.inviteId
  if (id === undefined) return sendAnswer(options)
  if (usePendingAnswers.getState().ids.includes(id)) return
  usePendingAnswers.setState(({ ids }) => ({ ids: [...ids, id] }))
  await sendAnswer(options).finally(() => usePendingAnswers.setState(({ ids }) => ({ ids: ids.filter((other) => other !== id) })))
}

async function sendAnswer({ threadId, message, answer, navigate, onQuiz }: GameAnswer): Promise<void> {
  if (!message.game) return
  const { game, inviteId } = message.game
  // If this version doesn't have the game, nothing is accepted. The inviter would wait for a user who can't join.
  if (answer === 'accept' && !gameOf(game)) return navigate(gamePagePath(game))
  const postAnswer = (state: 'accepted' | 'declined') => useMessages.getState().send(threadId, '', { game: { game, state, inviteId } })

  if (answer === 'decline') {
    if (inviteId !== undefined) void declineGameInvite(inviteId)
    return postAnswer('declined')
  }
  if (!hasSession()) return game === 'quiz' ? onQuiz() : navigate(lobbyPath(game))
  if (inviteId === undefined) return chatNotice('game.invite.closed')

  const isStillHere = guardNavigation()
  const inviter = threadById(threadId)?.person.id
  let agreed: GameMatch | null = null
  let isOpened = false
  const isMeant = (match: GameMatch) =>
    match === agreed || (match.game === gameIdOf(game) && match.players.some(({ user }) => user && user.id === inviter))
  // The match may be announced before the response arrives. If the user has left the screen meanwhile, a question precedes it.
  const openMatch = (match: GameMatch) => {
    if (!isMeant(match) || !isStillHere()) return false
    isOpened = true
    stashMatch(match)
    // Two users who have invited each other to different games play one of them.
    navigate(matchPath(match.game, match.id))
    return true
  }
  const close = registerMatchOpener({ open: (match, isRunning) => !isRunning && openMatch(match) })
  const outcome = await acceptGameInvite(inviteId)
  if (outcome.ok && outcome.match) {
    agreed = outcome.match
    announceMatch(agreed)
  }
  close()
  // If only the response was lost, the match has begun all the same.
  if (!outcome.ok && !isOpened) {
    // Otherwise, the user can try again, or decline.
    if (outcome.why === 'closed' || outcome.why === 'over') useEndedInvites.setState(({ ids }) => ({ ids: [...ids, inviteId] }))
    return chatNotice(ACCEPT_ERROR[outcome.why])
  }
  postAnswer('accepted')
  const table = !outcome.ok || outcome.match ? null : tablePath(outcome)
  if (table && isStillHere()) navigate(table)
}
