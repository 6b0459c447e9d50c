import { createStore } from 'zustand'
import { checkSanction } from '#/core/net/sanctionSheet'
import { serverNow } from '#/core/net/serverClock'
import { oneByOne } from '#/lib/oneByOne'
import { draftOf, keepDraft, lendWords, useDrafts } from '#/messages/draftsStore'
import type { ChatMessage, ChatPhoto, ReplyRef } from '#/messages/records'
import { capLeft, isFirstMessage } from '#/messages/store/firstMessages'
import { EDIT_WINDOW_MS, editable } from '#/messages/store/messageActions'
import { useMessages } from '#/messages/store/messagesStore'
import type { SendExtra } from '#/messages/store/outboxStore'
import type { Person } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { getLocale } from '#/ui/i18n/locale'
import { pick } from '#/ui/i18n/translate'
import { isBlockedText } from '#/ui/rules/checkWords'
import { chatNotice } from './chatNotice'

/** What lies over the conversation. */
type ThreadSheet =
  | { kind: 'menu' | 'clear' | 'block' | 'report' | 'skin' | 'jump' | 'soon' }
  | { kind: 'forward'; message: ChatMessage }
  | { kind: 'link'; address: string; host: string }
  | { kind: 'tag'; tag: string }
  | { kind: 'game'; person: Person }

/** A picture that is shown large, and where on the screen it was tapped. */
export interface ShownPhoto extends ChatPhoto {
  from: DOMRect
  alt?: string
}

export interface MenuAnchor {
  message: ChatMessage
  box: DOMRect
}

interface ThreadViewData {
  /** What is being written. */
  text: string
  replyTo: ReplyRef | null
  editing: ChatMessage | null
  /** What stood in the field before the edit. */
  aside: string
  isRecording: boolean
  menu: MenuAnchor | null
  sheet: ThreadSheet | null
  photo: ShownPhoto | null
}

export interface ThreadViewState extends ThreadViewData {
  write: (text: string) => void
  open: (sheet: ThreadSheet) => void
  closeSheet: () => void
  reply: (message: ChatMessage) => void
  startEdit: (message: ChatMessage) => void
  endEdit: () => void
  /** Sends what stands in the field, or saves the edit. False: it stays there. */
  submit: () => boolean
  /** A photo takes the words along; a voice note and a sticker go alone. False: it can't go, and all stays as it is. */
  sendThing: (thing: Pick<SendExtra, 'photo' | 'voice' | 'sticker'>, taken?: TakenWords) => boolean
  /** Empties the field for a photo that has been chosen and is still to be looked at. What is written from then on is for the next message. */
  takeWords: () => TakenWords
}

/** What goes with a photo: the words that stood there when it was chosen, and what it answers. */
export interface TakenWords {
  text: string
  replyTo: ReplyRef | null
  /** Comes when all photos that were chosen before have gone, or won't. */
  turn: Promise<unknown>
  /** It has gone. Or it won't, and they stand in the field again, before what was written since. */
  end: (isSent: boolean) => void
}

/** Photos arrive in the order in which they were chosen, however long each is looked at, and whether or not their conversation is still open. */
const takeTurn = oneByOne()

export const threadOf = (id: number) => useMessages.getState().threads.find((thread) => thread.id === id)

/** Whether the other one has ever said anything here. */
const hasAnswered = (id: number) =>
  !!threadOf(id)?.messages.some(({ mine, kind, deleted }) => !mine && !deleted && kind !== 'system' && kind !== 'notice')

/** Whether this may be sent now. Who asks has been told why not. */
export function maySend(id: number, words: string): boolean {
  const thread = threadOf(id)
  if (!thread || thread.blocked || (isFirstMessage(thread) && capLeft(useMessages.getState(), useWalletStore.getState().gold) <= 0))
    return false
  const isKnown = hasAnswered(id) || thread.support
  if (words && !isKnown && isBlockedText(words, 'request')) {
    chatNotice('chat.words.blocked')
    return false
  }
  return !checkSanction(isKnown ? 'message' : 'message_new')
}

/** What they are writing, beside an edit. */
const draftIn = ({ editing, aside, text }: ThreadViewData) => (editing ? aside : text)

/** What the person does in an open conversation beside reading it. It lives as long as the screen; what they were writing stays. */
export function createThreadView(id: number) {
  const view = createStore<ThreadViewState>()((set, get) => ({
    text: draftOf(id),
    replyTo: null,
    editing: null,
    aside: '',
    isRecording: false,
    menu: null,
    sheet: null,
    photo: null,

    write: (text) => set({ text }),
    open: (sheet) => set({ sheet, menu: null }),
    closeSheet: () => set({ sheet: null }),
    reply: (message) => {
      get().endEdit()
      set({ replyTo: { id: message.id, mine: message.mine, text: message.text, kind: message.kind ?? 'text' } })
    },

    startEdit: (message) => {
      const { editing, text, aside } = get()
      set({ editing: message, aside: editing ? aside : text, text: pick(message.text, getLocale()), replyTo: null })
    },
    endEdit: () => {
      if (get().editing) set({ editing: null, text: get().aside, aside: '' })
    },

    submit: () => {
      const { text, editing, replyTo, endEdit } = get()
      const words = text.trim()
      if (editing) {
        if (words) useMessages.getState().edit(id, editing.id, words)
        endEdit()
        return true
      }
      if (!words || !maySend(id, words)) return false
      useMessages.getState().send(id, words, { replyTo: replyTo ?? undefined })
      set({ text: '', replyTo: null })
      return true
    },
    sendThing: (thing, taken) => {
      const { text, replyTo } = taken ?? get()
      const words = thing.photo ? text.trim() : ''
      if (!maySend(id, words)) return false
      useMessages.getState().send(id, words, { ...thing, replyTo: replyTo ?? undefined })
      if (!taken) set(thing.photo ? { text: '', replyTo: null } : { replyTo: null })
      return true
    },
    takeWords: () => {
      const { editing, replyTo } = get()
      const text = draftIn(get())
      const giveBack = lendWords(id, text)
      const turn = takeTurn()
      set(editing ? { aside: '' } : { text: '', replyTo: null })
      const end = (isSent: boolean) => {
        giveBack(isSent)
        if (!isSent && !get().editing && !get().replyTo) set({ replyTo })
        void turn.then((release) => release())
      }
      return { text, replyTo, turn, end }
    },
  }))
  // Only what is written here: a view that was left may still hear of its photo, and would undo what was written since.
  view.subscribe((now, before) => draftIn(now) === draftIn(before) || keepDraft(id, draftIn(now)))
  return view
}

export type ThreadView = ReturnType<typeof createThreadView>

/** Shows in the field what becomes a draft elsewhere: words that couldn't go after all. Runs until what it returns is called. */
export const followDraft = (id: number, view: ThreadView): (() => void) =>
  useDrafts.subscribe(({ texts }, before) => {
    const [draft = '', shown] = [texts[id], draftIn(view.getState())]
    // Blanks that are being written are no draft yet.
    if (texts[id] === before.texts[id] || draft === shown || !(draft || shown.trim())) return
    view.setState(({ editing }) => (editing ? { aside: draft } : { text: draft }))
  })

/** Ends an edit when its message has gone, or can't be changed any more. Runs until what it returns is called. */
export function watchEdit(id: number, view: ThreadView): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const check = () => {
    clearTimeout(timer)
    const { editing, endEdit } = view.getState()
    if (!editing) return
    const message = threadOf(id)?.messages.find((one) => one.id === editing.id)
    if (message && editable(message)) {
      timer = setTimeout(check, Math.max(0, message.at + EDIT_WINDOW_MS - serverNow()) + 1)
      return
    }
    chatNotice('chat.edit.tooLate')
    endEdit()
  }
  const ends = [
    view.subscribe(({ editing }, before) => {
      if (editing !== before.editing) check()
    }),
    useMessages.subscribe(({ threads }, before) => {
      if (threads !== before.threads) check()
    }),
  ]
  return () => {
    clearTimeout(timer)
    for (const end of ends) end()
  }
}
