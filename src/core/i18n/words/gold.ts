/*
 * Places the shared gold word under a key of its own.
 */
import { GOLD } from '../phrases'
import type { Words } from '../words'

export const gold = {
  'gold.word': GOLD,
} satisfies Words<'gold'>
