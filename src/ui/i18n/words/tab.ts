import type { Words } from '../words'

export const tab = {
  'tab.around': { fa: 'اطراف', en: 'Around' },
  'tab.explore': { fa: 'کاوش', en: 'Explore' },
  'tab.game': { fa: 'بازی', en: 'Play' },
  'tab.messages': { fa: 'پیام', en: 'Chats' },
  'tab.me': { fa: 'من', en: 'Me' },
  'tab.unread': { fa: '{count} نخوانده', en: '{count} unread' },
  'tab.me.views': { fa: '{count} بازدید امروز', en: '{count|profile view|profile views} today' },
} satisfies Words<'tab'>
