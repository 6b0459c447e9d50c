/*
 * Names the reasons for reporting a Ludo player: cheating, abuse, an inappropriate name or photo,
 * and leaving midway.
 */
import type { Words } from '../words'

export const ludo = {
  'ludo.report.cheat': { fa: 'تقلب یا رفتار مشکوک', en: 'Cheating or something odd' },
  'ludo.report.abuse': { fa: 'توهین یا پیام نامناسب', en: 'Abuse or an inappropriate message' },
  'ludo.report.name': { fa: 'اسم یا عکس نامناسب', en: 'Inappropriate name or photo' },
  'ludo.report.afk': { fa: 'وسط بازی رفت', en: 'Left the game midway' },
} satisfies Words<'ludo'>
