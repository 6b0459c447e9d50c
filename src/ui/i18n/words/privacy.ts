import type { Words } from '../words'

export const privacy = {
  'privacy.messageFrom': { fa: 'چه کسی می‌تواند پیام بدهد', en: 'Who can message you' },
  'privacy.messageFrom.all': { fa: 'همه', en: 'Everyone' },
  'privacy.messageFrom.mutual': { fa: 'دنبال‌کننده‌های دوطرفه', en: 'People who follow each other' },
  'privacy.messageFrom.liked': { fa: 'کسانی که پسندیده‌ام', en: 'People I’ve liked' },
} satisfies Words<'privacy'>
