import { type Fields, fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'

export interface Shortcut {
  code: string
  /** A username. */
  target: string | null
}

/**
 * A command is a word with upper and lower case letters, perhaps followed by a username. Ordinary searches rarely look like that, so they
 * aren't sent to the server as commands.
 */
export function parseShortcut(text: string): Shortcut | null {
  const [, code = '', target = null] = /^([a-z][a-z\d_]{5,47})(?:\s+@?([a-z\d_.]{2,24}))?$/i.exec(text.trim()) ?? []
  return /[a-z]/.test(code) && /[A-Z]/.test(code) ? { code, target } : null
}

/** A post or comment to which a command applies. */
export interface ShortcutItem {
  id: string | number
  thumb: string | null
  text: string | null
  state: string
}

export interface ShortcutFile {
  posts: number
  reportsOpen: number
  limits: string[]
  banned: boolean
}

/** The server's response to a command: what it would do to whom, the items to choose from, or the list of the user's codes. */
export interface ShortcutCard {
  mode: 'act' | 'list' | 'pick'
  action: string
  label: string
  kind: string
  hours: number | null
  reason: string
  readonly: boolean
  target: { name: string | null; username: string; avatar: string | null; banned: boolean } | null
  items: { code: string; action: string; label: string; hours: number | null }[]
  picks: ShortcutItem[]
  file: ShortcutFile | null
  ref: ShortcutItem | null
}

const parseAction = ({ action, label, hours }: Fields) => ({
  action: textOf(action) ?? '',
  label: textOf(label) ?? '',
  hours: numberOf(hours),
})

const parseItem = ({ id, thumb, text, state }: Fields): ShortcutItem => ({
  id: numberOf(id) ?? String(id),
  thumb: textOf(thumb),
  text: textOf(text),
  state: textOf(state) ?? 'live',
})

function parseTarget({ name, username, avatar, banned }: Fields): ShortcutCard['target'] {
  return { name: textOf(name), username: textOf(username) ?? '', avatar: textOf(avatar), banned: banned === true }
}

function parseFile({ posts, reports_open, limits, banned }: Fields): ShortcutFile {
  return {
    posts: numberOf(posts) ?? 0,
    reportsOpen: numberOf(reports_open) ?? 0,
    limits: optionalList<Fields>(limits, 'object').map(({ scope }) => String(scope)),
    banned: banned === true,
  }
}

export function normalizeShortcutCard(reply: unknown): ShortcutCard {
  const card = fieldsOf(reply)
  const mode = card.mode === 'list' || card.mode === 'pick' ? card.mode : 'act'
  const items = optionalList<Fields>(card.items, 'object')
  return {
    ...parseAction(card),
    mode,
    kind: textOf(card.kind) ?? 'user',
    reason: textOf(card.reason) ?? 'other',
    readonly: card.readonly === true,
    target: card.target ? parseTarget(fieldsOf(card.target)) : null,
    items: mode === 'list' ? items.map((item) => ({ ...parseAction(item), code: String(item.code) })) : [],
    picks: mode === 'pick' ? items.map(parseItem) : [],
    file: card.file ? parseFile(fieldsOf(card.file)) : null,
    ref: card.ref ? parseItem(fieldsOf(card.ref)) : null,
  }
}
