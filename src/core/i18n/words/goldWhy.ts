import { SEE_GOLD } from '../phrases'
import type { Words } from '../words'

/** Explains which feature needs gold membership. Separate from the other `gold` texts, because the first paint doesn't need it. */
export const goldWhy = {
  'gold.why.media': { fa: 'عکس، ویدیو و صدای بیشتر، با طلایی', en: 'More photos, videos and voice notes with Gold' },
  'gold.why.media.line': {
    fa: 'حساب رایگان هر روز سهم محدودی دارد. عضوهای طلایی بیشتر می‌فرستند.',
    en: 'A free account can share only so much a day. Gold members share more.',
  },
  'gold.why.skin': { fa: 'رنگ گفتگو به سلیقهٔ شما، با طلایی', en: 'Chat colours of your own, with Gold' },
  'gold.why.skin.line': {
    fa: 'عضوهای طلایی از میان همهٔ رنگ‌ها و طرح‌ها انتخاب می‌کنند.',
    en: 'Gold members choose from every colour and backdrop.',
  },
  'gold.why.emoji': { fa: 'شکلک‌های متحرک با طلایی می‌آیند', en: 'Animated emoji come with Gold' },
  'gold.why.privacy': { fa: 'بازدید ناشناس، با طلایی', en: 'Browse invisibly with Gold' },
  'gold.why.privacy.line': {
    fa: 'عضوهای طلایی می‌توانند از فهرست بازدیدها بیرون بمانند.',
    en: 'Gold members can stay off the lists of visitors.',
  },
  'gold.why.passed': { fa: 'برگشت به آدم‌هایی که رد کردید', en: 'Back to the people you passed' },
  'gold.why.passed.line': {
    fa: 'عضوهای طلایی ۲۰۰ نفر آخری را که روی این گوشی رد کرده‌اند می‌بینند و می‌توانند نظرشان را عوض کنند.',
    en: 'Gold members see the last 200 people they passed on this phone, and can change their mind.',
  },
  'gold.why.adRest': { fa: 'تبلیغ کمتر، با طلایی', en: 'Fewer ads, with Gold' },
  'gold.why.adRest.line': {
    fa: 'از بازی که بیرون می‌آیید، مستقیم به برنامه برمی‌گردید.',
    en: 'Leave a game and you’re straight back in the app.',
  },
  'gold.why.nearby': { fa: 'آدم‌های نزدیک و آنلاین، با طلایی', en: 'Who’s near or online, with Gold' },
  'gold.why.nearby.line': {
    fa: 'عضوهای طلایی در کاوش فقط پست‌های آدم‌های نزدیک یا آنلاین را هم می‌توانند ببینند.',
    en: 'Gold members can narrow Explore to people who are close by or online right now.',
  },
  'gold.why.players': { fa: 'بازی با هر کسی که بخواهید، با طلایی', en: 'Play whoever you like, with Gold' },
  'gold.why.players.line': {
    fa: 'عضوهای طلایی بازیکن‌های بیشتری را در نزدیکی می‌بینند و خودشان حریف را انتخاب می‌کنند.',
    en: 'Gold members see more players nearby, and choose whom to invite.',
  },
  'gold.features.cta': SEE_GOLD,
} satisfies Words<'gold'>
