/*
 * Names the five main tabs in Persian and English and words the counts that go with them. Explore
 * and the game tab take their labels from the shared phrases.
 */
import { EXPLORE, PLAY } from '../phrases'
import type { Words } from '../words'

/**
 * These counts fill a placeholder named count, not n as in the neighbouring word lists, so callers
 * must pass that name. Only the profile views need two English forms: 1 takes “profile view”, 3
 * takes “profile views”. “Unread” fits every number.
 */
export const tab = {
  'tab.around': { fa: 'اطراف', en: 'Around' },
  'tab.explore': EXPLORE,
  'tab.game': PLAY,
  'tab.messages': { fa: 'پیام', en: 'Chats' },
  'tab.me': { fa: 'من', en: 'Me' },
  'tab.unread': { fa: '{count} نخوانده', en: '{count} unread' },
  'tab.me.views': { fa: '{count} بازدید امروز', en: '{count|profile view|profile views} today' },
} satisfies Words<'tab'>
