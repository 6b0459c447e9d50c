/*
 * Carries the Persian and English wording for a support request through its whole life: choosing a
 * topic, writing, sending, waiting in line, reading the answer, replying, closing and reopening. A
 * request is shown as waiting, answered or closed, and an answered one still counts as open until
 * it is closed. Other entries cover what interrupts that path, such as a failed send, a limit
 * reached, or a request that no longer exists. Edit, delete and send again come from the shared
 * phrases.
 */
import { DELETE, EDIT, SEND_AGAIN } from '../phrases'
import type { Words } from '../words'

/**
 * Topics come as a label plus a hint under the cat prefix, but intro, back, maybeAnswered and
 * urgentNote share that prefix without being topics, so don't build the topic list from the prefix
 * alone. Failed sends differ by remedy: failed allows a retry, tooMany asks for a pause, and
 * refused needs a changed text. An empty queue has its own line, so 0 reads “You’re next”, while 1
 * takes “request” and 3 takes “requests”. The limit text quotes the label of ticket.close, “It’s
 * solved”; reword both together. Reasons are short so that they fit after “Reason:”, as in
 * “Reason: Asked twice”.
 */
export const ticket = {
  'ticket.state.open': { fa: 'در انتظار پاسخ', en: 'Waiting' },
  'ticket.state.answered': { fa: 'پاسخ داده شد', en: 'Answered' },
  'ticket.state.closed': { fa: 'بسته', en: 'Closed' },

  'ticket.cat.intro': { fa: 'دربارهٔ چیست؟', en: 'What is it about?' },
  'ticket.cat.back': { fa: 'انتخاب موضوع دیگر', en: 'Choose another topic' },
  'ticket.cat.maybeAnswered': {
    fa: 'شاید جوابتان همین باشد. اگر نه، بنویسید:',
    en: 'Perhaps that’s your answer. If not, write to us:',
  },
  'ticket.cat.urgentNote': {
    fa: 'این درخواست‌ها را پیش از بقیه می‌خوانیم. اگر همین حالا در خطرید، اول با پلیس ۱۱۰ تماس بگیرید.',
    en: 'We read these before all others. If you’re in danger right now, call the police first: 110 in Iran.',
  },
  'ticket.cat.payment': { fa: 'خرید و پرداخت', en: 'Purchases and payments' },
  'ticket.cat.payment.hint': { fa: 'خریدی که نرسیده، پول و طلایی', en: 'A purchase that’s missing, money, Gold' },
  'ticket.cat.account': { fa: 'حساب و ورود', en: 'Account and signing in' },
  'ticket.cat.account.hint': { fa: 'شماره، ایمیل، نام کاربری', en: 'Number, email, username' },
  'ticket.cat.safety': { fa: 'امنیت و مزاحمت', en: 'Safety and harassment' },
  'ticket.cat.safety.hint': { fa: 'تهدید، اخاذی، سوءاستفاده', en: 'Threats, blackmail, abuse' },
  'ticket.cat.bug': { fa: 'خرابی برنامه', en: 'Something doesn’t work' },
  'ticket.cat.bug.hint': { fa: 'خطا، کندی، صفحهٔ خالی', en: 'Errors, slowness, empty pages' },
  'ticket.cat.content': { fa: 'پست و عکس', en: 'Posts and photos' },
  'ticket.cat.content.hint': { fa: 'عکسی که پذیرفته نشد، پستی که حذف شد', en: 'A photo that wasn’t accepted, a post that’s gone' },
  'ticket.cat.idea': { fa: 'پیشنهاد', en: 'An idea' },
  'ticket.cat.idea.hint': { fa: 'چیزی که کیورا را بهتر می‌کند', en: 'What would make Kivora better' },
  'ticket.cat.sponsor': { fa: 'همکاری و تبلیغ', en: 'Working together' },
  'ticket.cat.sponsor.hint': { fa: 'کسب‌وکارها و رسانه‌ها', en: 'For businesses and the press' },
  'ticket.cat.other': { fa: 'چیز دیگر', en: 'Something else' },
  'ticket.cat.other.hint': { fa: 'هرچه در بقیه جا نمی‌شود', en: 'Whatever fits nowhere else' },

  'ticket.view': { fa: 'دیدن درخواست', en: 'See the request' },
  'ticket.more': { fa: 'درخواست‌های قدیمی‌تر', en: 'Older requests' },
  'ticket.ahead': { fa: '{n} درخواست جلوتر از شماست', en: '{n|request|requests} before yours' },
  'ticket.ahead.none': { fa: 'نوبت شماست', en: 'You’re next' },
  'ticket.reading': { fa: 'همین حالا دارند می‌خوانند', en: 'Someone is reading it right now' },

  'ticket.from.staff': { fa: 'پشتیبانی کیورا', en: 'Kivora support' },
  'ticket.removed': { fa: 'این پیام حذف شد', en: 'This message was removed' },
  'ticket.reopened.note': { fa: 'درخواست دوباره باز شد', en: 'The request was reopened' },
  'ticket.reply.placeholder': { fa: 'پاسخ شما…', en: 'Your reply…' },
  'ticket.reply.send': { fa: 'ارسال پاسخ', en: 'Send reply' },

  'ticket.gone': { fa: 'چنین درخواستی نیست', en: 'There’s no such request' },
  'ticket.close': { fa: 'حل شد', en: 'It’s solved' },
  'ticket.closed.note': { fa: 'این درخواست را بستید.', en: 'You closed this request.' },
  'ticket.closed.byStaff': { fa: 'پشتیبانی این درخواست را بست.', en: 'Support closed this request.' },
  'ticket.closed.reason': { fa: 'دلیل: {r}', en: 'Reason: {r}' },
  'ticket.reopen': { fa: 'باز کردن دوباره', en: 'Reopen' },
  'ticket.reopen.expired': {
    fa: 'این درخواست دیگر باز نمی‌شود. یک درخواست تازه بفرستید.',
    en: 'This one can’t be reopened any more. Send a new request.',
  },

  'ticket.send.failed': { fa: 'فرستاده نشد', en: 'Not sent' },
  'ticket.send.retry': SEND_AGAIN,
  'ticket.draft.edit': EDIT,
  'ticket.draft.delete': { fa: 'این درخواست حذف شود؟', en: 'Delete this request?' },
  'ticket.draft.deleteSub': { fa: 'متنش از این گوشی پاک می‌شود.', en: 'Its text will be gone from this phone.' },
  'ticket.draft.deleteYes': DELETE,
  'ticket.limit': {
    fa: 'هم‌زمان تا {n} درخواست باز می‌توانید داشته باشید. درخواستی که جواب گرفته هم باز است، تا وقتی در آن «حل شد» را بزنید.',
    en: 'You can have up to {n|open request|open requests} at a time. An answered one stays open until you tap “It’s solved” in it.',
  },
  'ticket.replyLimit': { fa: 'تا پاسخ پشتیبانی نرسد، پیام دیگری نمی‌شود فرستاد', en: 'You can write again once support has answered' },
  'ticket.closedAlready': { fa: 'این درخواست بسته شده است', en: 'This request is closed' },
  'ticket.send.tooMany': {
    fa: 'پشت سر هم فرستادید؛ کمی بعد دوباره امتحان کنید',
    en: 'That was a lot at once: try again in a little while',
  },
  'ticket.send.refused': {
    fa: 'پذیرفته نشد. متن را تغییر دهید و دوباره بفرستید.',
    en: 'It wasn’t accepted. Change the text and send it again.',
  },

  'ticket.report.staff': { fa: 'گزارش این پاسخ', en: 'Report this answer' },
  'ticket.report.done': { fa: 'گزارشتان رسید', en: 'We have your report' },

  'ticket.reason.resolved': { fa: 'حل شد', en: 'Solved' },
  'ticket.reason.duplicate': { fa: 'تکراری بود', en: 'Asked twice' },
  'ticket.reason.noReply': { fa: 'پاسخی از شما نرسید', en: 'No answer from you' },
} satisfies Words<'ticket'>
