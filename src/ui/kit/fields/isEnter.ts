import type { KeyboardEvent } from 'react'

/**
 * Whether a key press is Enter. An Enter that only ends the word being composed has the code 229. `isComposing` can't tell them apart:
 * phones compose every word, so it is also set when Send is pressed after one.
 */
export const isEnter = ({ key, keyCode }: KeyboardEvent): boolean => key === 'Enter' && keyCode !== 229
