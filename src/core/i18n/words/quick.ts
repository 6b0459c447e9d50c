/*
 * Words the step-by-step profile setup, its buttons and its coin rewards.
 */
import { CONTINUE } from '../phrases'
import type { Words } from '../words'

/**
 * The Persian reward text starts with an invisible direction mark that keeps the plus sign in
 * place; retyping the string can lose it.
 */
export const quick = {
  'quick.progress': { fa: 'پیشرفت ساخت پروفایل', en: 'Your profile so far' },
  'quick.close': { fa: 'ادامه در وقتی دیگر', en: 'Go on another time' },
  'quick.back': { fa: 'قبلی', en: 'Back' },
  'quick.skip': { fa: 'رد کردن', en: 'Skip' },
  'quick.skip.last': { fa: 'بعداً کامل می‌کنم', en: 'I’ll finish later' },
  'quick.cta.next': CONTINUE,
  'quick.cta.photoOk': { fa: 'همین خوب است', en: 'Looks good' },
  'quick.cta.done': { fa: 'تمام', en: 'Finish' },
  'quick.reward': { fa: '‎+{n} سکه', en: '+{n|coin|coins}' },
  'quick.coins.earned': { fa: '{n} سکه گرفته‌اید', en: 'You’ve received {n|coin|coins}' },
} satisfies Words<'quick'>
