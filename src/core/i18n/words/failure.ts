import type { Words } from '../words'

// For each `Failure` of core/net/request/failure.ts.
export const failure = {
  'failure.offline': {
    fa: 'از کیورا جوابی نیامد. اینترنت یا وی‌پی‌ان گوشی را بررسی کنید.',
    en: 'No answer from Kivora. Check your internet or VPN.',
  },
  'failure.server': {
    fa: 'مشکل از سمت ماست. چند دقیقهٔ دیگر دوباره امتحان کنید.',
    en: 'Something went wrong on our side. Try again in a few minutes.',
  },
  'failure.busy': { fa: 'الان نشد. کمی صبر کنید و دوباره امتحان کنید.', en: 'That didn’t work just now. Wait a moment and try again.' },
  'failure.restricted': { fa: 'حساب شما فعلاً اجازهٔ این کار را ندارد.', en: 'Your account can’t do this right now.' },
  'failure.refused': { fa: 'این کار ممکن نیست.', en: 'This isn’t possible.' },
  'failure.account': {
    fa: 'این کار حساب می‌خواهد. وارد شوید یا منتظر وصل شدن اینترنت بمانید.',
    en: 'You need an account for this. Sign in, or wait for a connection.',
  },
} satisfies Words<'failure'>
