import type { Words } from '../words'

export const gold = {
  'gold.word': { fa: 'طلایی', en: 'Gold' },
  'gold.why.media': { fa: 'سهم امروزتان از عکس و صدا تمام شد', en: 'That’s all the photos and voice notes for today' },
  'gold.why.emoji': { fa: 'شکلک‌های متحرک با طلایی می‌آیند', en: 'Animated emoji come with Gold' },
} satisfies Words<'gold'>
