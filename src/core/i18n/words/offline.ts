/*
 * Gives the wording for when Kivora can't be reached: the title, advice on internet and VPN, a
 * waiting line and a retry label.
 */
import { TRY_AGAIN } from '../phrases'
import type { Words } from '../words'

export const offline = {
  'offline.title': { fa: 'به کیورا وصل نمی‌شویم', en: 'Can’t reach Kivora' },
  'offline.body': {
    fa: 'اینترنت گوشی را بررسی کنید. اگر وی‌پی‌ان روشن است، یک بار خاموشش کنید.',
    en: 'Check your internet. If a VPN is on, try turning it off.',
  },
  'offline.waiting': { fa: 'در انتظار اینترنت…', en: 'Waiting for network…' },
  'offline.retry': TRY_AGAIN,
} satisfies Words<'offline'>
