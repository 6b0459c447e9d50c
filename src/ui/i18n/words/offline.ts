/*
 * Tells people that Kivora can't be reached, names the connection and a VPN as things to check,
 * and offers a retry.
 */
import type { Words } from '../words'

export const offline = {
  'offline.title': { fa: 'به کیورا وصل نمی‌شویم', en: 'Can’t reach Kivora' },
  'offline.body': {
    fa: 'اینترنت گوشی را بررسی کنید. اگر وی‌پی‌ان روشن است، یک بار خاموشش کنید.',
    en: 'Check your internet. If a VPN is on, try turning it off.',
  },
  'offline.retry': { fa: 'تلاش دوباره', en: 'Try again' },
} satisfies Words<'offline'>
