/*
 * Says that today's new chats are used up until tomorrow.
 */
import type { Words } from '../words'

export const msg = {
  'msg.cap.out': {
    fa: 'سهم گفتگوهای تازهٔ امروزتان تمام شد. فردا دوباره پر می‌شود.',
    en: 'That’s all the new chats for today. More tomorrow.',
  },
} satisfies Words<'msg'>
