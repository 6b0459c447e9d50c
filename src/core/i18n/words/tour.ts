import type { Words } from '../words'

export const tour = {
  'tour.title': { fa: 'مسابقه‌ها', en: 'Tournaments' },
  'tour.sub': { fa: 'جام‌های جایزه‌دار و لیگ هفتگی', en: 'Cups and a weekly league' },
  'tour.cups': { fa: 'جام‌ها', en: 'Cups' },
  'tour.cups.sub': { fa: 'ورودی سکه، جایزه الماس', en: 'Enter with coins, win gems' },
  'tour.league': { fa: 'لیگ', en: 'League' },
  'tour.league.sub': { fa: 'رایگان، هر هفته از نو', en: 'Free, and new every week' },
  'tour.past': { fa: 'جام‌های تمام‌شده', en: 'Finished cups' },
  'tour.slide': { fa: 'جام {n} از {total}', en: 'Cup {n} of {total}' },
  'tour.foot': {
    fa: 'ورودی جام سکه است و جایزه‌اش الماس. لیگ رایگان است و با اولین کوییز یا منچ هفته واردش می‌شوید.',
    en: 'You enter a cup with coins and can win gems. The league is free: your first quiz or ludo game of the week gets you in.',
  },
} satisfies Words<'tour'>
