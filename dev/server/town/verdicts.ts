import type { GameId } from '#/games/platform/gameCatalogue'

export interface Verdict {
  lang: 'fa' | 'en'
  stars: number
  text: string
  /** Kivora's reply. */
  reply?: string
}

const fa = (stars: number, text: string, reply?: string): Verdict => ({ lang: 'fa', stars, text, reply })
const en = (stars: number, text: string, reply?: string): Verdict => ({ lang: 'en', stars, text, reply })

/** The residents' reviews of the games, the latest first. */
export const VERDICTS: Record<GameId, Verdict[]> = {
  quiz: [
    fa(5, 'توی صف نونوایی بازی می‌کنم. سه تا کوییز، دو تا بربری.'),
    en(5, 'Six questions is exactly one stop on my bus.'),
    fa(4, 'سؤال‌های سینماش عالیه، سؤال‌های ورزشی‌ش آبروم رو برد.'),
    fa(5, 'با خواهرم قهر بودیم. یه کوییز زدیم، آشتی کردیم. بعد باخت، دوباره قهر کرد.'),
    fa(
      3,
      'یه سؤال رو دو بار توی یه روز دیدم.',
      'ممنون که گفتید. هر هفته سؤال تازه اضافه می‌کنیم و از این به بعد یک سؤال زودتر از یک هفته برنمی‌گردد.',
    ),
    en(4, 'I now know the capital of Mongolia. Nobody has asked me yet.'),
    fa(5, 'پدرم ۷۱ سالشه و از من سریع‌تر جواب می‌ده. چطوری؟!'),
    fa(4, 'کاش می‌شد موضوع رو خودمون انتخاب کنیم.'),
    en(5, 'Lost to a person called “history_teacher”. Should’ve seen it coming.'),
    fa(5, 'کوتاه، تمیز، بی‌دردسر. همین.'),
  ],
  monch: [
    fa(5, 'همون منچ بچگی، فقط این بار کسی صفحه رو برنمی‌گردونه.'),
    fa(5, 'چهار نفری با بچه‌های خوابگاه قدیمی. هرکدوم یه شهر، یه صفحه.'),
    en(5, 'Got sent home one square before the end. Still not over it. Five stars.'),
    fa(
      2,
      'ده بار تاس ریختم شیش نیومد!',
      'حق دارید که حرص بخورید. تاس‌ها برای همه یک‌جور ریخته می‌شوند و کسی، حتی ما، نمی‌تواند شانس را عوض کند. دفعهٔ بعد نوبت شماست.',
    ),
    fa(4, 'یه ربع می‌گیره ولی نمی‌فهمی کی گذشت. چای یادم رفت، سرد شد.'),
    en(4, 'Beautiful board. Merciless neighbours.'),
    fa(5, 'صدای مهره‌هاش رو دوست دارم. جدی می‌گم.'),
    fa(4, 'وقتی یکی وسط بازی می‌ره حیف می‌شه، ولی بازی ادامه پیدا می‌کنه و این خوبه.'),
    en(5, 'My grandmother joined from Rasht. She has won four in a row.'),
    fa(5, 'مهرهٔ سبز مال منه. از سال ۶۸ مال منه.'),
  ],
  monch2: [
    fa(5, 'برای وقتی که حوصلهٔ چهار نفر رو نداری ولی دلت منچ می‌خواد.'),
    en(5, 'All the revenge, half the time.'),
    fa(4, 'ده دقیقه استراحت سر کار؛ دقیقاً یه دوئل.'),
    fa(5, 'با نامزدم ۳۱ به ۲۹ جلوترم. ثبت بشه.'),
    en(4, 'Wish there was a rematch button right on the board.', 'There’s one on the last screen: “Play again”.'),
    fa(3, 'خوبه ولی من همون چهارنفره رو بیشتر دوست دارم.'),
    fa(5, 'سریع حریف پیدا می‌کنه، حتی دو نصفه‌شب.'),
    fa(4, 'تاس طلایی گرفتم. شانسم عوض نشد، ولی قشنگ می‌بازم.'),
  ],
  football: [
    fa(5, 'از نیمکت مدرسه با در نوشابه بازی می‌کردیم. این همونه، با چمن.'),
    en(5, 'Two minutes, one goal, and I shouted on the train.'),
    fa(5, 'زدم به تیر، خورد به مهرهٔ خودش، رفت توی گل. پاسکاری از قبل برنامه‌ریزی شده بود. بله.'),
    fa(4, 'زاویه‌ها خیلی واقعی‌ان. یه هفته طول کشید دستم بیاد.'),
    en(4, 'Aim lower than you think. That’s my whole coaching career.'),
    fa(3, 'کاش وقت اضافه داشت. مساوی دوست ندارم.', 'پیشنهادتان را به تیم بازی دادیم. ما هم مساوی دوست نداریم.'),
    fa(5, 'دروازه‌بان ندارم، اعصاب هم ندارم، ولی ولش نمی‌کنم.'),
    en(5, 'My kit has stars on it. I lose in style.'),
    fa(5, 'پسرم یادم داد. حالا اون از من می‌بازه و می‌گه نت قطع شد.'),
  ],
  chess: [
    fa(5, 'مهره‌ها انگار واقعاً چوبی‌ان. دلم می‌خواد لمسشون کنم.'),
    en(5, 'The computer on level four is polite. Level eight isn’t.'),
    fa(4, 'تحلیل بعد از بازی نشونم داد حرکت هفتم همه‌چی رو خراب کردم. ممنون، ولی دردناک بود.'),
    fa(5, 'با یه آقایی توی شیراز هر شب یه دست می‌زنیم. هنوز اسمش رو نمی‌دونم.'),
    en(4, 'Lost on time with a winning position. Ten years of chess and I still can’t look at a clock.'),
    fa(3, 'برای تازه‌کارها یه راهنما هم بذارید.', 'سطح اول کامپیوتر برای شروع ساخته شده: آرام است و می‌گذارد فکر کنید.'),
    fa(5, 'بالاخره یه شطرنج که وسطش آگهی نمی‌پره.'),
    en(5, 'Clean board, no nonsense, good people.'),
    fa(4, 'وزیرم رو مفت دادم و باز هم بردم. این رو باید یه جا می‌نوشتم.'),
  ],
  yahtzee: [
    fa(5, 'تاس‌ها برای هر دو یکیه، پس بهانه‌ای نمی‌مونه. متأسفانه.'),
    en(5, 'Same dice for both. Finally a dice game where I can’t blame the dice.'),
    fa(4, 'یه بار پنج تا شیش آوردم و جیغ زدم. همسایه اومد دم در.'),
    fa(5, 'فکرش بیشتر از شانسشه. اولش باورم نمی‌شد.'),
    en(3, 'Took me two games to understand the boxes.', 'Sorry about that. The rules on the game’s first page explain every box.'),
    fa(5, 'هر شب قبل خواب یه دست. خواب نمی‌برم، ولی یه دست.'),
    fa(4, 'صدای تاس توی سینی 👌'),
    en(5, 'My mother-in-law scored 312. I’ve asked for a referee.'),
  ],
}
