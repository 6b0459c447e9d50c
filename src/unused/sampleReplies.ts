import type { Bilingual } from '#/core/i18n/locale'
import { sampleId } from '#/core/net/request/sampleIds'

/** The sample people's replies to a first message, by their id. For conversations that exist only on this phone. */
export const DEMO_REPLIES: Readonly<Record<number, Bilingual>> = {
  [sampleId(1)]: { fa: 'سلام! همین الان کنار رودم.', en: 'Hey! I’m by the river right now.' },
  [sampleId(2)]: { fa: 'سلام! دستم جوهری است، ولی حواسم با شماست.', en: 'Hi! Ink on my hands, but I’m listening.' },
  [sampleId(3)]: { fa: 'سلام! الان چه آهنگی گوش می‌دهید؟', en: 'Hi! What are you listening to?' },
  [sampleId(4)]: { fa: 'سلام! تازه از کوه رسیده‌ام.', en: 'Hi! I’m just back from the mountain.' },
  [sampleId(5)]: { fa: 'چه به‌موقع! داشتم چای دم می‌کردم.', en: 'Good timing, I was just making tea.' },
  [sampleId(6)]: { fa: 'سلام! یک دست شطرنج بازی کنیم؟', en: 'Hi! Up for a game of chess?' },
  [sampleId(7)]: { fa: 'سلام. جدی پرسیدید یا شوخی بود؟', en: 'Hi. Was that serious, or a joke?' },
  [sampleId(8)]: { fa: 'سلام! اینجا باران می‌بارد. آنجا چطور؟', en: 'Hi! It’s raining here. And there?' },
  [sampleId(9)]: { fa: 'سلام! همین حالا یک حواصیل دیدم.', en: 'Hi! I’ve just seen a heron.' },
  [sampleId(10)]: { fa: 'سلام! زیر کولر نشسته‌ام و تکان نمی‌خورم.', en: 'Hey! I’m under the fan and not moving.' },
  [sampleId(11)]: { fa: 'سلام! هنوز بیدارم، ستاره‌ها هم.', en: 'Hi! I’m still up, and so are the stars.' },
  [sampleId(12)]: { fa: 'سلام! داشتم به دریا نگاه می‌کردم.', en: 'Hi! I was looking at the sea.' },
}
