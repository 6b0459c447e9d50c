import { Gamepad2, Image, type LucideIcon, Megaphone, Mic, Newspaper } from 'lucide-react'
import type { Locale } from '#/core/i18n/locale'
import { builtKey, pick, type TextKey, translate } from '#/core/i18n/translate'
import { gameOf as knownGame } from '#/games/platform/games'
import { clamp } from '#/lib/clamp'
import { type Fields, fieldsOf, itemsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { isBlocked } from '#/people/blocked'
import { scene } from '#/ui/kit/pictures/scene'
import type {
  ChatGame,
  ChatMessage,
  ChatPhoto,
  ChatSticker,
  ChatVoice,
  MessageContents,
  MessageKind,
  NoticeCard,
  NoticeText,
  SharedPost,
} from './records'
import { type OutgoingMessage, postGameMessage, postMultipartMessage, postStickerMessage, postTextMessage } from './store/send/postMessage'
import { systemLineKey } from './thread/systemLines'
import type { ApiMessage } from './wire'

/** A file, or the address from which it is read. */
export interface ChatFile {
  src: string
  blob?: Blob
}

/** What the app knows of a kind. */
interface KindInfo<Content> {
  /** Reads the content from the server's record. Undefined: it is gone or damaged. */
  parse(payload: Fields, text: string): Content | undefined
  /** Sends the message. Without this, users can't write such messages. */
  post?(outgoing: OutgoingMessage, content: Content, text: string, file?: Blob): Promise<ApiMessage>
  /** The file that is sent with it. */
  file?(content: Content): ChatFile
  canForward(content: Content): boolean
  /** The text below it can be edited. */
  canEdit?: true

  icon?: LucideIcon
  /** Stands for a message without text, in the inbox and where it is quoted. */
  label?: TextKey
  /** The label stands for it even if it has a text, except where `preview` shows that. */
  quotesLabel?: true
  /** The line in the inbox, if it isn't the text or the label. */
  preview?(content: Content, text: string, locale: Locale): string | undefined
  /** The server's list of conversations has this sign in place of a text. */
  listSign?: string
}

const readText = (value: unknown) => textOf(value) ?? undefined
const readNumber = (value: unknown) => numberOf(value) ?? undefined

function parsePhoto(payload: Fields): ChatPhoto | undefined {
  const src = readText(payload.src)
  return src === undefined ? undefined : { src, w: Number(payload.w) || 0, h: Number(payload.h) || 0 }
}

/** The app sends 44. Each becomes a bar, so a longer list would slow down the conversation. */
const MAX_PEAKS = 200

/** Peaks are sent as percentages. Old messages have fractions. */
const peakOf = (value: unknown) => clamp(Number(value) > 1 ? Number(value) / 100 : Number(value) || 0, 0, 1)

function parseVoice(payload: Fields): ChatVoice | undefined {
  const src = readText(payload.src)
  if (src === undefined) return undefined
  return { src, duration: Number(payload.duration) || 0, peaks: itemsOf(payload.peaks).slice(0, MAX_PEAKS).map(peakOf) }
}

const GAME_STATES = ['accepted', 'declined', 'result'] as const

/** For a game that is newer than this version, only the invitation can be shown. */
function parseGame({ game, state, invite_id, my_score, their_score }: Fields): ChatGame {
  const id = readText(game) ?? ''
  if (!knownGame(id)) return { game: id, state: 'invite', inviteId: readNumber(invite_id) }
  return {
    game: id,
    state: GAME_STATES.find((known) => known === state) ?? 'invite',
    inviteId: readNumber(invite_id),
    myScore: readNumber(my_score),
    theirScore: readNumber(their_score),
  }
}

function parsePost(payload: Fields): SharedPost | undefined {
  const id = Number(payload.post_id)
  if (!(id > 0) || payload.gone === true) return undefined
  const author = fieldsOf(payload.author)
  return {
    id,
    src: readText(payload.src) ?? '',
    art: scene(id),
    duration: readNumber(payload.duration),
    caption: readText(payload.caption) ?? '',
    author: {
      id: readNumber(author.id) ?? 0,
      name: readText(author.name) ?? '',
      photo: readText(author.photo) ?? '',
      fallback: '',
    },
    asks: payload.asks === true || undefined,
  }
}

/** A text in both languages, or its key. */
function sayingOf(value: unknown): NoticeText | undefined {
  const { fa, en } = fieldsOf(value)
  const [persian, english] = [readText(fa) ?? readText(en), readText(en) ?? readText(fa)]
  return persian !== undefined && english !== undefined ? { fa: persian, en: english } : readText(value)
}

function parseNotice({ tone, title, body, vars, media, from, buttons }: Fields): NoticeCard | undefined {
  const heading = sayingOf(title)
  if (typeof heading !== 'object') return undefined
  const [picture, speaker] = [fieldsOf(media), fieldsOf(from)]
  const [url, name] = [readText(picture.url), sayingOf(speaker.name)]
  return {
    tone: readText(tone),
    title: heading,
    body: sayingOf(body),
    vars: fieldsOf(vars) as NoticeCard['vars'],
    media: url === undefined ? undefined : { url, kind: readText(picture.kind), w: readNumber(picture.w), h: readNumber(picture.h) },
    from: typeof name === 'object' ? { name, photo: readText(speaker.photo) } : undefined,
    buttons:
      listOf(buttons, ({ label, action }) => {
        const [words, { open, go }] = [sayingOf(label), fieldsOf(action)]
        return words ? { label: words, action: { open: readText(open), go: readText(go) } } : null
      }) ?? undefined,
  }
}

function parseSticker(payload: Fields, char: string): ChatSticker {
  const code = readText(payload.code)
  return code === undefined ? { char, img: readText(payload.src) } : { set: readText(payload.set), code, src: readText(payload.src), char }
}

/**
 * The kinds of messages besides plain text. `MessageBubble.tsx` draws them. Deleting a message erases its content, whatever its kind.
 */
const MESSAGE_KINDS: { [Kind in MessageKind]: KindInfo<MessageContents[Kind]> } = {
  photo: {
    parse: parsePhoto,
    file: (photo) => photo,
    post: (outgoing, _, text, file) => postMultipartMessage(outgoing, { kind: 'photo', file, text }),
    canForward: () => true,
    canEdit: true,
    icon: Image,
    label: 'chat.reply.photo',
    quotesLabel: true,
    preview: (_, text) => text,
    listSign: '\u{1F4F7}',
  },
  voice: {
    parse: parseVoice,
    file: (voice) => voice,
    post: (outgoing, { duration, peaks }, _, file) => {
      const payload = { duration: Math.round(duration), peaks: peaks.map((peak) => Math.round(peak * 100)) }
      return postMultipartMessage(outgoing, { kind: 'voice', file, payload })
    },
    canForward: () => false,
    icon: Mic,
    label: 'chat.reply.voice',
    quotesLabel: true,
    listSign: '\u{1F3A4}',
  },
  post: {
    parse: parsePost,
    post: (outgoing, { id }, text) => postMultipartMessage(outgoing, { kind: 'post', payload: { post_id: id }, text }),
    canForward: () => true,
    icon: Newspaper,
    label: 'chat.post.label',
    preview: ({ caption, author }, text) => text || (isBlocked(author.id) ? '' : caption),
    listSign: '\u{1F5BC}',
  },
  game: {
    parse: parseGame,
    post: (outgoing, game) => postGameMessage(outgoing, game),
    canForward: () => false,
    icon: Gamepad2,
    label: 'chat.reply.game',
    quotesLabel: true,
    listSign: '\u{1F3AE}',
  },
  sticker: {
    parse: parseSticker,
    // Without a code, it is plain text.
    post: (outgoing, { set = 'noto', code, char }) => (code ? postStickerMessage(outgoing, set, code) : postTextMessage(outgoing, char)),
    canForward: ({ code }) => !!code,
    preview: ({ char }, text) => char || text || '✨',
  },
  notice: {
    parse: parseNotice,
    canForward: () => false,
    icon: Megaphone,
    preview: ({ title, vars }, _, locale) => (typeof title === 'string' ? translate(locale, builtKey(title), vars) : pick(title, locale)),
  },
  system: {
    // Only the phone makes these.
    parse: () => undefined,
    canForward: () => false,
    preview: (line, _, locale) => translate(locale, systemLineKey(line)),
  },
}

export const KIND_NAMES = Object.keys(MESSAGE_KINDS) as MessageKind[]
/** Plain text has nothing of this, and neither has a kind that a newer version has stored. */
export const kindInfo = (kind: MessageKind | undefined): Partial<KindInfo<unknown>> => MESSAGE_KINDS[kind as MessageKind] ?? {}

/** The kind of a message that isn't sent yet. */
export const kindOf = (contents: Partial<MessageContents>): MessageKind | undefined => KIND_NAMES.find((kind) => contents[kind])

/** Preview texts in the server's list of conversations that stand for a kind of message. */
export const PREVIEW_KINDS: ReadonlyMap<string | undefined, MessageKind> = new Map(
  KIND_NAMES.filter((kind) => kindInfo(kind).listSign).map((kind) => [kindInfo(kind).listSign, kind]),
)

/** Whether a message can be forwarded. */
export function isForwardable({ state, deleted, kind, text, ...contents }: ChatMessage): boolean {
  if (state || deleted) return false
  return kind ? !!contents[kind] && !!kindInfo(kind).canForward?.(contents[kind]) : !!text
}

/** A message in one line. */
export function previewText({ deleted, kind, text, ...contents }: ChatMessage, locale: Locale): string {
  if (deleted) return translate(locale, 'chat.act.deleted')
  const { preview, label, quotesLabel } = kindInfo(kind)
  const special = kind && contents[kind] && preview?.(contents[kind], text, locale)
  return special || (!quotesLabel && text) || (label ? translate(locale, label) : '')
}

/** Everything that deleting a message erases of it. */
export const NO_CONTENT = Object.fromEntries(KIND_NAMES.map((kind) => [kind, undefined])) as Partial<MessageContents>
