/*
 * Plays the support desk for tickets, as a chain of scheduled events. `support.turn` moves a
 * ticket up the queue and repeats until nobody is ahead; then it announces that the ticket is
 * being read and schedules `support.answer`. The state lives on the ticket itself, so each event
 * carries just its id and looks the ticket up again.
 */
import type { Bilingual } from '#/core/i18n/locale'
import { answerTicket, type FiledTicket, ticketById } from '../routes/tickets'
import type { Habits } from './life'
import { scheduleEvent } from './life'

const READING_MS = 30_000

/** Support's first answer, by the subject of a ticket. */
const FIRST: Record<string, Bilingual> = {
  payment: {
    fa: 'سلام، ممنون که خبر دادید. پرداختتان را پیدا کردم و دارم پیگیری می‌کنم. اگر شمارهٔ پیگیری بانک را هم دارید، همین‌جا بنویسید تا زودتر تمام شود.',
    en: 'Hello, and thank you for telling us. I’ve found your payment and am looking into it. If you have the bank’s reference number, send it here and we’ll be done sooner.',
  },
  account: {
    fa: 'سلام! حسابتان را نگاه کردم و مشکلی ندارد. از «تنظیمات ← حساب» می‌توانید راه ورود را عوض کنید. اگر جایی گیر کردید، بنویسید چه پیامی می‌بینید.',
    en: 'Hello! I’ve looked at your account and it’s in good order. You can change how you sign in under Settings → Account. If you get stuck, tell me what the screen says.',
  },
  safety: {
    fa: 'سلام، متأسفم که این اتفاق افتاد. گزارشتان را همین حالا بررسی می‌کنیم. تا آن موقع، مسدودش کنید تا دیگر نتواند پیام بدهد. شما کار درستی کردید که نوشتید.',
    en: 'Hello. I’m sorry this happened. We’re looking into it right now. Until then, please block them so that they can’t write to you. You did the right thing by telling us.',
  },
  bug: {
    fa: 'سلام، ممنون از گزارش دقیقتان. آن را به تیم فنی دادم. اگر دوباره پیش آمد، بنویسید درست پیش از آن چه کار می‌کردید.',
    en: 'Hello, and thanks for the clear description. I’ve passed it on to our engineers. If it happens again, tell me what you did just before.',
  },
  other: {
    fa: 'سلام! پیامتان را خواندم و با تیم در میان گذاشتم. تا فردا خبرش را همین‌جا می‌نویسم.',
    en: 'Hello! I’ve read your message and shared it with the team. You’ll hear more from me right here by tomorrow.',
  },
}
const LATER: Bilingual = {
  fa: 'ممنون که نوشتید. همین را هم به پرونده اضافه کردم. اگر مشکل حل شده، می‌توانید درخواست را ببندید.',
  en: 'Thank you, I’ve added that. If all is well now, you can close this request.',
}

/**
 * The first staff message decides: before it the category selects the text, with 'other' for a
 * category that `FIRST` lacks, and after it the answer is `LATER` each time.
 */
const nextAnswer = ({ category, messages }: FiledTicket): Bilingual =>
  messages.some(({ from }) => from === 'staff') ? LATER : (FIRST[category] ?? FIRST.other!)

/** A member of support answers the tickets in order. */
export const support: Habits = {
  name: 'support',
  on: {
    'support.turn'({ world, realtime }, { id }: { id: number }) {
      const ticket = ticketById(world, id)
      // Also ends the chain for a ticket that is gone or was closed while it waited.
      if (ticket?.status !== 'open') return
      ticket.ahead = Math.max(0, (ticket.ahead ?? 0) - 1)
      // With `ahead` at 3, the turns leave 2, 1 and then 0, and the third one goes on to the
      // reading. A missing count is treated as 0, so reading starts at once.
      if (ticket.ahead) return scheduleEvent(world, 'support.turn', 12, { id })
      ticket.reading_until = Date.now() + READING_MS
      realtime.publish(`private-ticket.${id}`, 'ticket.viewing', { ticket_id: id, until: ticket.reading_until })
      scheduleEvent(world, 'support.answer', 20, { id })
    },
    'support.answer'(moment, { id }: { id: number }) {
      const ticket = ticketById(moment.world, id)
      // The answer is in the language of the ticket's author, or in Persian if that user is not
      // found.
      if (ticket) answerTicket(moment, ticket, nextAnswer(ticket)[moment.world.users.get(ticket.by)?.lang ?? 'fa'])
    },
  },
}
