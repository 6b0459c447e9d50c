/*
 * Texts for a discount code: seeing it, copying it, and its state as still valid, used or expired.
 */
import { COPIED, LATER } from '../phrases'
import type { Words } from '../words'

/**
 * `coupon.left` counts days: 1 gives “1 day left”, 3 gives “3 days left”.
 */
export const coupon = {
  'coupon.title': { fa: 'کد تخفیف شما', en: 'Your discount code' },
  'coupon.see': { fa: 'کد را ببینید', en: 'See the code' },
  'coupon.left': { fa: '{n} روز فرصت دارید', en: '{n|day|days} left' },
  'coupon.used': { fa: 'استفاده‌شده', en: 'Used' },
  'coupon.expired': { fa: 'مهلتش تمام شد', en: 'Expired' },
  'coupon.copy': { fa: 'برای کپی بزنید', en: 'Tap to copy' },
  'coupon.copied': COPIED,
  'coupon.later': LATER,
} satisfies Words<'coupon'>
