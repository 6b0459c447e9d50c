import { serverNow } from '#/core/clock/serverClock'
import { writeForEach } from '#/core/net/writing/storedWrites'
import { dropDraft } from '#/messages/draftsStore'
import type { ChatMessage, KnownThread, SystemLine } from '#/messages/records'
import { useBlocksStore } from '#/people/blocksStore'
import { countVideo, useCapCounts } from '../firstMessages'
import { newestIn } from '../receive/merge'
import { withdrawThreadMessages } from '../send/outbox'
import type { ThreadActions } from '../state'
import { changeThread, changeThreads, knownData, threadById } from '../threads'
import { read, readMany } from './readMarks'
import { queueThreadChange, queueThreadDeletion } from './threadChanges'

let lines = 0
const systemLine = (event: SystemLine['event']): ChatMessage => ({
  id: `sys-${serverNow().toString(36)}-${++lines}`,
  mine: false,
  text: '',
  at: serverNow(),
  kind: 'system',
  system: { event },
})

const changeFields = (ids: readonly number[], fieldsOf: (thread: KnownThread) => Partial<KnownThread>) =>
  changeThreads((threads) => threads.map((thread) => (ids.includes(thread.id) ? { ...thread, ...fieldsOf(thread) } : thread)))

const changeWithLine = (id: number, event: SystemLine['event'], fields: Partial<KnownThread>) =>
  changeThread(id, (thread) => ({ ...thread, ...fields, messages: [...thread.messages, systemLine(event)] }))

const muteMany: ThreadActions['muteMany'] = (ids, muted) => {
  // A refusal would wrongly undo what was already so.
  const changed = ids.filter((id) => threadById(id)?.muted !== muted)
  changeFields(changed, () => ({ muted }))
  writeForEach(changed, (id) => queueThreadChange({ id, what: 'muted', on: muted }))
}

const archiveMany: ThreadActions['archiveMany'] = (ids, archived) => {
  changeFields(ids, (thread) => ({ archived, archivedUpTo: archived ? newestIn(thread) : undefined }))
  writeForEach(ids, (id) => queueThreadChange({ id, what: 'archived', on: archived }))
}

const clearMany: ThreadActions['clearMany'] = (ids) => {
  writeForEach(ids, (id) => {
    const thread = threadById(id)
    // The next message begins a new conversation. A mute stays, because it is about the person.
    if (thread?.archived) queueThreadChange({ id, what: 'archived', on: false })
    withdrawThreadMessages(id)
    dropDraft(id)
    queueThreadDeletion(id, thread ? newestIn(thread) : null)
  })
  changeThreads((threads) => threads.filter(({ id }) => !ids.includes(id)))
}

export const threadActions: ThreadActions = {
  read,
  readMany,
  muteMany,
  archiveMany,
  clearMany,
  clearThread: (id) => clearMany([id]),
  // Deletes the conversation, because the server keeps it in its list and would bring it back.
  decline: (id) => clearMany([id]),
  accept: (id) => changeWithLine(id, 'connected', { request: false, connected: true }),
  block: (id) => {
    const thread = threadById(id)
    if (!thread) return
    useBlocksStore.getState().block(thread.person.id)
    changeWithLine(id, 'blocked', { request: false })
  },
  unblock: (id) => {
    const thread = threadById(id)
    if (!thread) return
    useBlocksStore.getState().unblock(thread.person.id)
    changeWithLine(id, 'unblocked', {})
  },
  toggleMute: (id) => {
    const thread = threadById(id)
    if (thread) muteMany([id], !thread.muted)
  },
  toggleArchive: (id) => {
    const thread = threadById(id)
    if (thread) archiveMany([id], !thread.archived)
  },
  setSkin: (id, skin) => changeFields([id], () => ({ skin })),
  setPattern: (id, pattern) => changeFields([id], () => ({ pattern })),
  pin: (id, messageId) => changeFields([id], ({ pinnedId }) => ({ pinnedId: pinnedId === messageId ? undefined : messageId })),
  watchForMessage: () => {
    const counts = countVideo(knownData.getState())
    if (!counts) return false
    knownData.setState(counts)
    useCapCounts.setState(counts)
    return true
  },
}
