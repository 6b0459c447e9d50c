import { cdp } from 'vitest/browser'

/** Shows a word as a phone's keyboard does while it is being written: underlined, and not yet final. */
export const composeWord = (text: string) =>
  cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length } as never)

/** Puts in a text at once, as a keyboard's own clipboard does. No paste event comes with it. */
export const insertText = (text: string) => cdp().send('Input.insertText', { text } as never)

const press = (type: string, more: object) => cdp().send('Input.dispatchKeyEvent', { key: 'Enter', code: 'Enter', type, ...more } as never)
export const pressEnter = () => press('keyDown', { windowsVirtualKeyCode: 13, text: '\r' })
/** An Enter that only ends the word being composed. */
export const endWord = () => press('rawKeyDown', { windowsVirtualKeyCode: 229 })
