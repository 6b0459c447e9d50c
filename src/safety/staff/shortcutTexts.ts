const ACTIONS = ['who', 'ban', 'unban', 'mute', 'nopost', 'nocomment', 'noexplore', 'free', 'warn', 'hide', 'drop', 'dropcomment'] as const
const HARMLESS = ['who', 'unban', 'free']
const ERRORS = [
  'no_key',
  'needs_lead',
  'no_user',
  'not_allowed',
  'already_banned',
  'not_banned',
  'nothing_open',
  'already_done',
  'no_content',
] as const

const findWord = <Word extends string>(words: readonly Word[], word: string) => words.find((known) => known === word)

/** Returns null for an action that is newer than this version. The server sends a label for it. */
export function shortcutActionKey(action: string) {
  const known = findWord(ACTIONS, action)
  return known ? (`shortcut.a.${known}` as const) : null
}

/** Whether the action restricts a user or removes content. */
export const isDangerAction = (action: string): boolean => !!findWord(ACTIONS, action) && !HARMLESS.includes(action)

export function shortcutErrorKey(error: string) {
  const known = findWord(ERRORS, error)
  return known ? (`shortcut.e.${known}` as const) : 'shortcut.failed'
}
