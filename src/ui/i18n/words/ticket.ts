import type { Words } from '../words'

export const ticket = {
  'ticket.limit': { fa: 'هم‌زمان تا {n} درخواست باز می‌توانید داشته باشید', en: 'You can have up to {n} open requests at a time' },
  'ticket.replyLimit': { fa: 'تا پاسخ پشتیبانی نرسد، پیام دیگری نمی‌شود فرستاد', en: 'You can write again once support has answered' },
  'ticket.closedAlready': { fa: 'این درخواست بسته شده است', en: 'This request is closed' },
  'ticket.send.tooMany': {
    fa: 'پشت سر هم فرستادید؛ کمی بعد دوباره امتحان کنید',
    en: 'That was a lot at once: try again in a little while',
  },
  'ticket.send.offline': { fa: 'به اینترنت وصل نیستید', en: 'You’re offline' },
  'ticket.send.server': {
    fa: 'مشکلی از سمت ماست؛ کمی بعد دوباره امتحان کنید',
    en: 'Something went wrong on our side: try again in a little while',
  },

  'ticket.reason.resolved': { fa: 'حل شد', en: 'Solved' },
  'ticket.reason.duplicate': { fa: 'تکراری بود', en: 'Asked twice' },
  'ticket.reason.noReply': { fa: 'پاسخی از شما نرسید', en: 'No answer from you' },
} satisfies Words<'ticket'>
