import { cdp } from 'vitest/browser'

/** Enters a word as a phone's keyboard does while composing it: underlined, and not yet final. */
export const composeWord = (text: string) =>
  cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length } as never)

/** Inserts a text at once, as a keyboard's own clipboard does. This causes no paste event. */
export const insertText = (text: string) => cdp().send('Input.insertText', { text } as never)

const press = (type: string, more: object) => cdp().send('Input.dispatchKeyEvent', { key: 'Enter', code: 'Enter', type, ...more } as never)
export const pressEnter = () => press('keyDown', { windowsVirtualKeyCode: 13, text: '\r' })
/** Presses an Enter that only ends the word being composed. */
export const endWord = () => press('rawKeyDown', { windowsVirtualKeyCode: 229 })
