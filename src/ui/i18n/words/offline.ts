import type { Words } from '../words'

export const offline = {
  'offline.title': { fa: 'ارتباط با سرور برقرار نیست', en: 'No connection to the server' },
  'offline.body': {
    fa: 'اینترنت گوشی را بررسی کنید. اگر وی‌پی‌ان روشن است، یک بار خاموشش کنید.',
    en: 'Check your internet. If a VPN is on, try turning it off.',
  },
  'offline.retry': { fa: 'تلاش دوباره', en: 'Try again' },
} satisfies Words<'offline'>
