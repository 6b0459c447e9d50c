import { createStore } from 'zustand'
import { checkSanction } from '#/core/access/sanctionSheet'
import { serverNow } from '#/core/clock/serverClock'
import { isBlockedText } from '#/core/rules/checkWords'
import { createLock } from '#/lib/createLock'
import { pause } from '#/lib/time'
import { addToDraft, draftOf, saveDraft, storeUntilDecided, useDrafts } from '#/messages/draftsStore'
import type { ChatMessage, ReplyRef } from '#/messages/records'
import { EDIT_WINDOW_MS, editable } from '#/messages/store/change/messageChanges'
import { isFirstMessage } from '#/messages/store/firstMessages'
import { isCapped, useMessages } from '#/messages/store/messagesStore'
import type { SendExtra } from '#/messages/store/send/outboxStore'
import { FILE_TIMEOUT } from '#/messages/store/send/sendMessages'
import { threadById } from '#/messages/store/threads'
import { hasWritten } from '#/messages/store/writers'
import type { Person } from '#/people/person'
import type { ShownPhoto } from '#/ui/kit/pictures/PhotoViewer'
import { chatNotice } from './chatNotice'

/** The sheets that can cover the conversation. */
type ThreadSheet =
  | { kind: 'menu' | 'clear' | 'block' | 'skin' | 'jump' }
  | { kind: 'forward'; message: ChatMessage }
  | { kind: 'delete'; message: ChatMessage }
  /** Without a message, it reports the person. */
  | { kind: 'report'; message?: ChatMessage }
  | { kind: 'link'; address: string; host: string }
  | { kind: 'tag'; tag: string }
  | { kind: 'game'; person: Person }

export interface MenuAnchor {
  message: ChatMessage
  box: DOMRect
}

interface ThreadViewData {
  /** The text in the field. */
  text: string
  replyTo: ReplyRef | null
  editing: ChatMessage | null
  /** The draft that was in the field before the edit, and the message that it quotes. */
  aside: string
  asideReply: ReplyRef | null
  isRecording: boolean
  menu: MenuAnchor | null
  sheet: ThreadSheet | null
  photo: ShownPhoto | null
}

export interface ThreadViewState extends ThreadViewData {
  changeText: (text: string) => void
  openSheet: (sheet: ThreadSheet) => void
  closeSheet: () => void
  startReply: (message: ChatMessage) => void
  startEdit: (message: ChatMessage) => void
  endEdit: () => void
  /** Sends the text in the field, or saves the edit. False: it can't be sent and stays there. */
  submitText: () => boolean
  /**
   * Sends an attachment. A photo takes the text in the field with it; a voice note and a sticker don't. False: it can't be sent, and
   * nothing changes.
   */
  sendAttachment: (thing: Pick<SendExtra, 'photo' | 'voice' | 'sticker'>, taken?: TakenText) => boolean
  /** Empties the field for a photo that was chosen and still has to be checked. Later text belongs to the next message. */
  takeText: () => TakenText
}

/** The parts that are sent with a photo: the text that was in the field when it was chosen, and the quoted message. */
export interface TakenText {
  text: string
  replyTo: ReplyRef | null
  /** Resolves when all photos chosen earlier have been sent or rejected. */
  turn: Promise<unknown>
  /** Must be called once the photo has been sent or rejected. If rejected, its text returns to the field, before what was written since. */
  settleText: (isSent: boolean) => void
}

/** Sends photos in the order in which they were chosen, however long each check takes, and even if their conversation is no longer open. */
const takeTurn = createLock()

/** Whether this may be sent now. If a link or a sanction prevents it, the user is notified. */
export function canSend(id: number, words: string, hasPhoto = false): boolean {
  const thread = threadById(id)
  if (!thread || thread.blocked || thread.ended || isCapped(thread)) return false
  if (words && !thread.support && !hasWritten(id) && isBlockedText(words, 'request')) {
    chatNotice('chat.words.blocked')
    return false
  }
  const scopes = ['message', isFirstMessage(thread) && 'message_new', hasPhoto && 'media']
  return !scopes.some((scope) => scope && checkSanction(scope))
}

/** The user's draft, which an edit sets aside. */
const draftIn = ({ editing, aside, text }: ThreadViewData) => (editing ? aside : text)
export const quoteIn = ({ editing, asideReply, replyTo }: ThreadViewData) => (editing ? asideReply : replyTo)

/** Sends a text that was written while a photo was being checked, and may explain it. If the check takes long, the text goes first. */
async function sendAfterPhoto(id: number, { text, replyTo, turn, settleText }: TakenText): Promise<void> {
  await Promise.race([turn, pause(FILE_TIMEOUT.ms)])
  const isSendable = canSend(id, text.trim())
  if (isSendable) useMessages.getState().send(id, text, { replyTo: replyTo ?? undefined })
  settleText(isSendable)
}

/** The state of an open conversation's screen. It is lost when the screen closes, except for the draft, which is stored. */
export function createThreadView(id: number) {
  const view = createStore<ThreadViewState>()((set, get) => ({
    text: draftOf(id),
    replyTo: null,
    editing: null,
    aside: '',
    asideReply: null,
    isRecording: false,
    menu: null,
    sheet: null,
    photo: null,

    changeText: (text) => set({ text }),
    openSheet: (sheet) => set({ sheet, menu: null }),
    closeSheet: () => set({ sheet: null }),
    startReply: (message) => {
      get().endEdit()
      set({ replyTo: { id: message.id, mine: message.mine, text: message.text, kind: message.kind ?? 'text' } })
    },

    startEdit: (message) => {
      const { editing, text, aside, replyTo, asideReply } = get()
      const draft = editing ? { aside, asideReply } : { aside: text, asideReply: replyTo }
      set({ ...draft, editing: message, text: message.text, replyTo: null })
    },
    endEdit: () => {
      if (get().editing) set({ editing: null, text: get().aside, replyTo: get().asideReply, aside: '', asideReply: null })
    },

    submitText: () => {
      const { text, editing, replyTo, endEdit } = get()
      const words = text.trim()
      if (editing) {
        // Otherwise an edit could put forbidden words into a first message.
        if (words && !canSend(id, words)) return false
        if (words) useMessages.getState().edit(id, editing.id, words)
        endEdit()
        return true
      }
      if (!words || !canSend(id, words)) return false
      if (useDrafts.getState().lent.some((earlier) => earlier.id === id)) void sendAfterPhoto(id, get().takeText())
      else {
        useMessages.getState().send(id, words, { replyTo: replyTo ?? undefined })
        set({ text: '', replyTo: null })
      }
      return true
    },
    sendAttachment: (thing, taken) => {
      const { text, replyTo } = taken ?? get()
      const words = thing.photo ? text.trim() : ''
      if (!canSend(id, words, !!thing.photo)) return false
      useMessages.getState().send(id, words, { ...thing, replyTo: replyTo ?? undefined })
      if (!taken) set(thing.photo ? { text: '', replyTo: null } : { replyTo: null })
      return true
    },
    takeText: () => {
      const { editing, replyTo } = get()
      const text = draftIn(get())
      const giveBack = storeUntilDecided(id, text)
      const turn = takeTurn()
      set(editing ? { aside: '' } : { text: '', replyTo: null })
      const settleText = (isSent: boolean) => {
        giveBack(isSent)
        if (!isSent && !get().editing && !get().replyTo) set({ replyTo })
        void turn.then((release) => release())
      }
      return { text, replyTo, turn, settleText }
    },
  }))
  // Stores only changes made in this view. A closed view may still get the result of its photo, and would overwrite newer text.
  view.subscribe((now, before) => draftIn(now) === draftIn(before) || saveDraft(id, draftIn(now)))
  return view
}

export type ThreadView = ReturnType<typeof createThreadView>

/**
 * Shows in the field when the draft changes elsewhere, for example because a photo couldn't be sent. Returns a function that stops this.
 */
export const showDraftChanges = (id: number, view: ThreadView): (() => void) =>
  useDrafts.subscribe(({ texts }, before) => {
    const [draft = '', shown] = [texts[id], draftIn(view.getState())]
    // Whitespace alone isn't a draft.
    if (texts[id] === before.texts[id] || draft === shown || !(draft || shown.trim())) return
    view.setState(({ editing }) => (editing ? { aside: draft } : { text: draft }))
  })

/** Ends an edit when its message is deleted or can no longer be edited. Returns a function that stops this. */
export function endOutdatedEdit(id: number, view: ThreadView): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const checkEdit = () => {
    clearTimeout(timer)
    const { editing, text, endEdit } = view.getState()
    if (!editing) return
    const message = threadById(id)?.messages.find((message) => message.id === editing.id)
    if (message && editable(message)) {
      timer = setTimeout(checkEdit, Math.max(0, message.at + EDIT_WINDOW_MS - serverNow()) + 1)
      return
    }
    endEdit()
    // Otherwise the user has deleted it.
    if (!message || message.deleted) return
    chatNotice('chat.edit.tooLate')
    if (text.trim() !== message.text) addToDraft(id, text)
  }
  const cleanups = [
    view.subscribe(({ editing }, before) => {
      if (editing !== before.editing) checkEdit()
    }),
    useMessages.subscribe(({ threads }, before) => {
      if (threads !== before.threads) checkEdit()
    }),
  ]
  return () => {
    clearTimeout(timer)
    for (const end of cleanups) end()
  }
}
