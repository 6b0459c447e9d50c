/*
 * Holds the text for a list of upcoming games that people can vote for, back with coins or add
 * ideas to. Ideas from players pass through review, and their state labels cover being reviewed,
 * built, released or turned down with a reason. Sending coins has its own steps, including the
 * shared unsure text for a payment whose result is unknown.
 */
import { COINS, IN_REVIEW, SEND, UNSURE_PAID } from '../phrases'
import type { Words } from '../words'

/**
 * A range of players uses a and b, so 2 and 4 give “2–4 players”, while a fixed number uses
 * players.one, where 2 gives “2 players”. The pledge text tells people that coins raise a game in
 * the list and are not returned, so ordering and refunds must agree with it. The limit of three
 * ideas in review is spelled out in both languages and has to be edited by hand if the rule
 * changes.
 */
export const next = {
  'next.title': { fa: 'بازی‌های در راه', en: 'Upcoming games' },
  'next.hint': { fa: 'انتخاب بعدی با شماست', en: 'You choose' },
  'next.empty': { fa: 'هنوز بازی‌ای در فهرست نیست', en: 'Nothing on the list yet' },
  'next.section.house': { fa: 'از کیورا', en: 'From Kivora' },
  'next.section.players': { fa: 'از بازیکن‌ها', en: 'From players' },
  'next.section.players.empty': {
    fa: 'ایده‌ای که تأیید شود، با نام صاحبش اینجا می‌آید.',
    en: 'An idea that passes review shows up here, with the name of the person who sent it.',
  },
  'next.mine': { fa: 'ایده‌های شما', en: 'Your ideas' },
  'next.by': { fa: 'پیشنهاد {name}', en: 'Suggested by {name}' },

  'next.state.next': { fa: 'در دست ساخت', en: 'Being built' },
  'next.state.done': { fa: 'منتشرشده', en: 'Released' },
  'next.state.idea': IN_REVIEW,
  'next.state.rejected': { fa: 'به فهرست نرسید', en: 'Not listed' },
  'next.reason': { fa: 'دلیل: {reason}', en: 'Reason: {reason}' },

  'next.votes': { fa: '{n} رأی', en: '{n|vote|votes}' },
  'next.coins': COINS,
  'next.backers': { fa: '{n} حامی', en: '{n|backer|backers}' },
  'next.players': { fa: '{a} تا {b} نفره', en: '{a}–{b} players' },
  'next.players.one': { fa: '{n} نفره', en: '{n|player|players}' },

  'next.vote': { fa: 'رأی می‌دهم', en: 'Vote' },
  'next.voted': { fa: 'رأی داده‌اید', en: 'Voted' },
  'next.pledge': { fa: 'ارسال سکه', en: 'Send coins' },
  'next.pledge.body': {
    fa: 'هرچه سکهٔ بیشتری جمع کند، در فهرست بالاتر می‌رود. سکه‌ها برنمی‌گردند.',
    en: 'The more coins it gathers, the higher it stands in the list. Coins aren’t returned.',
  },
  'next.pledge.mine': { fa: 'تا حالا {n} سکه فرستاده‌اید', en: 'You’ve sent {n|coin|coins} so far' },
  'next.pledge.confirm': { fa: 'ارسال {n} سکه', en: 'Send {n|coin|coins}' },
  'next.pledge.unsure': UNSURE_PAID,
  'next.pledge.done': { fa: '{n} سکه فرستادید', en: '{n|coin|coins} sent' },

  'next.propose': { fa: 'پیشنهاد بازی', en: 'Suggest a game' },
  'next.propose.title': { fa: 'نام بازی', en: 'Game name' },
  'next.propose.body': { fa: 'چطور بازی می‌شود و چرا در کیورا؟', en: 'How is it played, and why in Kivora?' },
  'next.propose.hint': {
    fa: 'یک نفر آن را می‌خواند؛ اگر به فهرست برسد، بازی‌های کیورا خبرتان می‌کند.',
    en: 'A person reads it; if it makes the list, Kivora Games lets you know.',
  },
  'next.propose.send': SEND,
  'next.propose.sent': { fa: 'ایده‌تان رسید', en: 'Your idea is in' },
  'next.propose.limit': {
    fa: 'سه ایدهٔ شما در حال بررسی است؛ اول صبر کنید جواب آن‌ها بیاید.',
    en: 'Three ideas are in review; wait for those first.',
  },
} satisfies Words<'next'>
