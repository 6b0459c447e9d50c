/*
 * Supplies chat texts of two kinds: short feedback on copying a message or editing it too late,
 * and system lines that say how two people met or that a chat was opened, blocked or unblocked. No
 * entry has a placeholder, so `translate` returns them unchanged.
 */
import type { Words } from '../words'

export const chat = {
  'chat.act.copy': { fa: 'کپی', en: 'Copy' },
  'chat.act.copied': { fa: 'کپی شد', en: 'Copied' },
  'chat.edit.tooLate': { fa: 'زمان ویرایش این پیام گذشته است', en: 'It’s too late to edit that one' },

  // Between the messages of two people.
  'chat.sys.metAround': { fa: 'آشنایی از بخش اطراف', en: 'You met on Around' },
  'chat.sys.metRadar': { fa: 'آشنایی از رادار', en: 'You met on Radar' },
  'chat.sys.metQuiz': { fa: 'آشنایی در کوییز', en: 'You met over a quiz' },
  'chat.sys.metLudo': { fa: 'آشنایی در منچ', en: 'You met over a game of Ludo' },
  'chat.sys.metExplore': { fa: 'آشنایی از بخش کاوش', en: 'You met on Explore' },
  'chat.sys.connected': { fa: 'گفتگوی شما باز شد', en: 'Your chat is open' },
  'chat.sys.blocked': { fa: 'این کاربر مسدود شد', en: 'You blocked this person' },
  'chat.sys.unblocked': { fa: 'مسدودیت برداشته شد', en: 'You unblocked this person' },
} satisfies Words<'chat'>
