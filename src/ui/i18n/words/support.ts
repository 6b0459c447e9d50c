import type { Words } from '../words'

export const support = {
  'support.title': { fa: 'پشتیبانی', en: 'Support' },
  'support.ticket.new': { fa: 'درخواست تازه', en: 'New request' },
} satisfies Words<'support'>
