import { keepDraft } from '#/messages/draftsStore'
import type { ChatMessage, ChatThread, SystemLine } from '#/messages/records'
import { useWalletStore } from '#/rewards/walletStore'
import { bilingual } from '#/ui/i18n/bilingual'
import { deleteConversation, patchConversation } from './chatApi'
import { capLeft, countVideo, isFirstMessage } from './firstMessages'
import { withdrawAll } from './outbox'
import type { GetMessages, SetMessages, ThreadActions } from './state'

let lines = 0
const systemLine = (event: SystemLine['event']): ChatMessage => ({
  id: `sys-${Date.now().toString(36)}-${++lines}`,
  mine: false,
  text: bilingual(''),
  at: Date.now(),
  kind: 'system',
  system: { event },
})

/** Conversations that the person has deleted, and when the server had heard of it. */
const clearedAt = new Map<number, number>()

/** Whether a list that was asked for at this time may still name a conversation that is deleted. */
export const isClearedSince = (id: number, askedAt: number): boolean => (clearedAt.get(id) ?? 0) > askedAt

async function clear(id: number): Promise<void> {
  withdrawAll(id)
  keepDraft(id, '')
  clearedAt.set(id, Number.POSITIVE_INFINITY)
  try {
    await deleteConversation(id)
    clearedAt.set(id, performance.now())
  } catch {
    // the next list brings it back
    clearedAt.delete(id)
  }
}

export function threadActions(set: SetMessages, get: GetMessages): ThreadActions {
  const change = (ids: readonly number[], to: (thread: ChatThread) => Partial<ChatThread>) =>
    set(({ threads }) => ({ threads: threads.map((thread) => (ids.includes(thread.id) ? { ...thread, ...to(thread) } : thread)) }))
  const changeWithLine = (id: number, event: SystemLine['event'], fields: Partial<ChatThread>) =>
    change([id], ({ messages }) => {
      // What waits to be sent stays last.
      const settled = messages.filter(({ state }) => !state)
      return { ...fields, messages: [...settled, systemLine(event), ...messages.slice(settled.length)] }
    })
  const remove = (ids: readonly number[]) => set(({ threads }) => ({ threads: threads.filter(({ id }) => !ids.includes(id)) }))
  const threadOf = (id: number) => get().threads.find((thread) => thread.id === id)
  const quietly = (call: Promise<void>) => void call.catch(() => {})

  return {
    accept: (id) => {
      get().read(id)
      changeWithLine(id, 'connected', { request: false, connected: true })
    },
    decline: (id) => remove([id]),
    block: (id) => changeWithLine(id, 'blocked', { blocked: true, unread: 0, request: false }),
    unblock: (id) => changeWithLine(id, 'unblocked', { blocked: false }),

    toggleMute: (id) => {
      const thread = threadOf(id)
      if (thread) get().muteMany([id], !thread.muted)
    },
    toggleArchive: (id) => {
      const thread = threadOf(id)
      if (thread) get().archiveMany([id], !thread.archived)
    },
    muteMany: (ids, muted) => {
      change(ids, () => ({ muted }))
      for (const id of ids) quietly(patchConversation(id, { muted }))
    },
    archiveMany: (ids, archived) => {
      if (archived) get().readMany(ids)
      change(ids, () => ({ archived }))
      for (const id of ids) quietly(patchConversation(id, { archived }))
    },
    // The server hears of it, or its next list would bring the counts back.
    readMany: (ids) => {
      for (const id of ids) get().read(id)
    },
    clearThread: (id) => get().clearMany([id]),
    clearMany: (ids) => {
      for (const id of ids) void clear(id)
      remove(ids)
    },

    setSkin: (id, skin) => change([id], () => ({ skin })),
    setPattern: (id, pattern) => change([id], () => ({ pattern })),
    pin: (id, messageId) => change([id], ({ pinnedId }) => ({ pinnedId: pinnedId === messageId ? undefined : messageId })),

    watchForMessage: () => {
      const counts = countVideo(get())
      if (!counts) return false
      set(() => counts)
      return true
    },

    sendPost: (ids, post, caption) => {
      let left = capLeft(get(), useWalletStore.getState().gold)
      const chosen = get().threads.filter((thread) => {
        const { id, request, blocked, official, support } = thread
        if (!ids.includes(id) || request || blocked || official || support) return false
        return !isFirstMessage(thread) || left-- > 0
      })
      for (const { id } of chosen) get().send(id, caption, { post })
      const to = chosen.map(({ id }) => id)
      if (chosen.some(({ archived }) => archived)) change(to, () => ({ archived: false }))
      return to
    },
  }
}
