import { serverNow } from '#/core/clock/serverClock'
import { dropDraft } from '#/messages/draftsStore'
import type { ChatMessage, ChatThread, SystemLine } from '#/messages/records'
import { useBlocksStore } from '#/people/blocksStore'
import { useWalletStore } from '#/rewards/walletStore'
import { capLeft, countVideo, isFirstMessage, useCapCounts } from './firstMessages'
import { hasUnseen, newestIn } from './merge'
import { withdrawAll } from './outbox'
import type { GetMessages, SetMessages, ThreadActions } from './state'
import { markRead, queueThreadChange, queueThreadDeletion } from './threadChanges'

let lines = 0
const systemLine = (event: SystemLine['event']): ChatMessage => ({
  id: `sys-${serverNow().toString(36)}-${++lines}`,
  mine: false,
  text: '',
  at: serverNow(),
  kind: 'system',
  system: { event },
})

export function threadActions(set: SetMessages, get: GetMessages): ThreadActions {
  const change = (ids: readonly number[], to: (thread: ChatThread) => Partial<ChatThread>) =>
    set(({ threads }) => ({ threads: threads.map((thread) => (ids.includes(thread.id) ? { ...thread, ...to(thread) } : thread)) }))
  const changeWithLine = (id: number, event: SystemLine['event'], fields: Partial<ChatThread>) =>
    change([id], ({ messages }) => {
      // Unsent messages stay last.
      const settled = messages.filter(({ state }) => !state)
      return { ...fields, messages: [...settled, systemLine(event), ...messages.slice(settled.length)] }
    })
  const remove = (ids: readonly number[]) => set(({ threads }) => ({ threads: threads.filter(({ id }) => !ids.includes(id)) }))
  const threadOf = (id: number) => get().threads.find((thread) => thread.id === id)

  return {
    accept: (id) => {
      get().read(id)
      changeWithLine(id, 'connected', { request: false, connected: true })
    },
    // Deletes the conversation, because the server keeps it in its list and would bring it back.
    decline: (id) => get().clearMany([id]),
    block: (id) => {
      const thread = threadOf(id)
      if (!thread) return
      useBlocksStore.getState().block(thread.person.id)
      changeWithLine(id, 'blocked', { unread: 0, request: false })
    },
    unblock: (id) => {
      const thread = threadOf(id)
      if (!thread) return
      useBlocksStore.getState().unblock(thread.person.id)
      changeWithLine(id, 'unblocked', {})
    },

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
      for (const id of ids) queueThreadChange({ id, what: 'muted', on: muted })
    },
    archiveMany: (ids, archived) => {
      change(ids, (thread) => {
        if (!archived) return { archived }
        return { archived, unread: 0, skipped: { count: thread.unread + (thread.skipped?.count ?? 0), upTo: newestIn(thread) } }
      })
      for (const id of ids) queueThreadChange({ id, what: 'archived', on: archived })
    },
    // Also tells the server, whose next list would otherwise bring the counts back.
    readMany: (ids) => {
      const unread = get().threads.filter((thread) => hasUnseen(thread) && ids.includes(thread.id))
      if (!unread.length) return
      for (const thread of unread) markRead(thread.id, newestIn(thread))
      change(
        unread.map(({ id }) => id),
        () => ({ unread: 0, skipped: undefined }),
      )
    },
    clearThread: (id) => get().clearMany([id]),
    clearMany: (ids) => {
      for (const id of ids) {
        const thread = threadOf(id)
        // The next message begins a new conversation.
        if (thread?.muted) queueThreadChange({ id, what: 'muted', on: false })
        withdrawAll(id)
        dropDraft(id)
        queueThreadDeletion(id, thread ? newestIn(thread) : null)
      }
      remove(ids)
    },

    setSkin: (id, skin) => change([id], () => ({ skin })),
    setPattern: (id, pattern) => change([id], () => ({ pattern })),
    pin: (id, messageId) => change([id], ({ pinnedId }) => ({ pinnedId: pinnedId === messageId ? undefined : messageId })),

    watchForMessage: () => {
      const counts = countVideo(get())
      if (!counts) return false
      set(() => counts)
      useCapCounts.setState(counts)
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
      return chosen.map(({ id }) => id)
    },
  }
}
