/**
 * Holds ready-made texts in Persian and English: captions for pictures, polls, comments and
 * replies. `Lang` is the key of the tables, so one language code selects lines from a single
 * language throughout. The only logic is in `commentsFor`, which tests a post's topic and caption
 * against the patterns in `ABOUT` and joins the remarks that fit to the general ones in `ANY`. It
 * returns the whole pool and draws nothing itself, so the choice, and any care not to repeat a
 * line, is left to the caller.
 */
type Lang = 'fa' | 'en'

/** General captions for pictures that were used before. */
export const CAPTIONS: Record<Lang, string[]> = {
  fa: [
    'امروز، ساعت شش و ربع. همین.',
    'قرار بود زود برگردم.',
    'کاش بوی این عکس هم می‌آمد.',
    'برای خودم نگهش داشته بودم. بعد گفتم حیف است.',
    'از هفته‌ای که گذشت فقط همین را یادم می‌ماند.',
    'گوشی را که بالا گرفتم، همه ساکت شدند.',
    'مادرم گفت این چیست گرفته‌ای. گفتم صبر کن.',
    'دوباره همان‌جا، این بار بی‌عجله.',
    'فیلتر ندارد، حوصله دارد.',
    'یک نفر قول داده بود بیاید. نیامد، منظره به من رسید.',
    'اگر حالتان خوب نیست، سی ثانیه نگاهش کنید.',
    'نور کار خودش را کرد، من فقط دکمه را زدم.',
    'بعضی روزها همین‌قدر ساده خوب‌اند.',
    'این را برای روزهای شلوغ کنار گذاشته بودم.',
    'چهارمین عکس از بیست‌وسه‌تا. بقیه انگشتم بود.',
    'قبل از باران. بعدش را دیگر دویدیم.',
    'حرفی ندارم. خودش می‌گوید.',
    'پیاده رفتیم و ارزشش را داشت.',
    'از این گوشه کسی عکس نمی‌گیرد. حالا می‌گیرد.',
    'به آن دوستی که گفت «چیز خاصی ندارد».',
  ],
  en: [
    'Six fifteen. That’s it, that’s the post.',
    'I was only going to be gone for ten minutes.',
    'Wish you could smell this photo.',
    'Kept this to myself for a week. Seemed a shame.',
    'Everyone went quiet when I took out my phone.',
    'No filter, just patience.',
    'The light did the work. I pressed the button.',
    'Photo four of twenty-three. The rest were my thumb.',
    'Just before the rain. After that we ran.',
    'For the friend who said “there’s nothing to see there”.',
    'Some days are good in a very simple way.',
    'Same place, less of a hurry.',
  ],
}

/**
 * The two lists are not translations of each other: Persian has four polls and English two, so an
 * index from one language means nothing in the other. A `topic` such as 'food', 'hiking' or 'pets'
 * is also what the anchored patterns in `ABOUT` look for. The Persian poll about a cat's name
 * shows why that matters: its caption never mentions a cat, so only the topic can lead to the
 * remarks about pets. 'friends' and 'work' have no pattern there and get general remarks.
 */
export const QUESTIONS: Record<Lang, { topic: string; caption: string; question: string; options: string[] }[]> = {
  fa: [
    { topic: 'food', caption: 'بحث خانوادگی است، کمک کنید.', question: 'ته‌دیگِ چی؟', options: ['نان', 'سیب‌زمینی', 'برنج خالی', 'ماکارونی'] },
    {
      topic: 'hiking',
      caption: 'جمعه‌ها برای من یک معنی دارد.',
      question: 'صبح جمعه کجایید؟',
      options: ['رختخواب', 'کوه', 'سر سفرهٔ کله‌پاچه'],
    },
    {
      topic: 'pets',
      caption: 'باید همین امشب تصمیم بگیرم.',
      question: 'اسم گربه را چه بگذارم؟',
      options: ['زعفران', 'آقای نوری', 'پیشی، مثل همه'],
    },
    {
      topic: 'friends',
      caption: 'راستش را بگویید.',
      question: 'پیام صوتی بالای سه دقیقه؟',
      options: ['تا آخر گوش می‌دهم', 'دو برابر تند', 'زنگ می‌زنم'],
    },
  ],
  en: [
    {
      topic: 'food',
      caption: 'Settle this before dinner, please.',
      question: 'Is a taco a sandwich?',
      options: ['Yes', 'No', 'I’m calling my lawyer'],
    },
    {
      topic: 'work',
      caption: 'Asking for the whole office.',
      question: 'Window open or closed?',
      options: ['Open', 'Closed', 'I work from home'],
    },
  ],
}

/** Comments on the subject of a caption, which come before the general ones. */
const ABOUT: { words: RegExp; fa: string[]; en: string[] }[] = [
  {
    words: /قهوه|کافه|چای|coffee|caf|\btea/i,
    fa: ['آدرس بده، همین الان.', 'من بوش رو از اینجا حس کردم.', 'یکی هم برای من بریز.', 'دومی رو هم سفارش دادی دیگه؟'],
    en: ['Address, please. Now.', 'I can smell it from here.', 'Save me a seat.'],
  },
  {
    words: /گربه|سگ|\bcat|\bdog|^pets/i,
    fa: ['اسمش چیه؟ باید بدونم.', 'این نگاه یعنی «شام من کو».', 'از طرف من پشت گوشش رو بخارون.'],
    en: ['Name? I need to know.', 'That’s the look of somebody who’s had dinner and denies it.', 'Scratch behind the ear from me.'],
  },
  {
    words: /کوه|قله|برف|mountain|peak|snow|^hiking/i,
    fa: ['چند ساعت راه بود؟', 'زانوهام درد گرفت فقط با دیدنش.', 'دفعهٔ بعد خبرم کن، کفشش رو دارم.'],
    en: ['How long is the climb?', 'My knees hurt just looking at it.', 'Next time, call me. I own the boots.'],
  },
  {
    words: /ساحل|موج|قایق|beach|wave|boat|^sea/i,
    fa: ['صداش رو هم می‌ذاشتی.', 'من الان باید اونجا می‌بودم، نه توی این جلسه.', 'آبش سرد نبود؟'],
    en: ['You should’ve posted the sound, too.', 'I should be there and not in this meeting.', 'Cold?'],
  },
  {
    words: /^football/i,
    fa: ['دروازه‌بان لازم ندارید؟', 'نتیجه رو هم بگو!', 'من یادمه، اون پنالتی نبود.'],
    en: ['Need a keeper?', 'And the score?', 'That was never a penalty.'],
  },
  {
    words: /^food/i,
    fa: ['ساعت یازده شب این عکس رو نمی‌ذارن.', 'دستورش رو می‌فرستی؟', 'قول بده یه بار دعوتمون کنی.'],
    en: ['Who posts this at eleven at night?', 'Recipe?', 'We’re all coming over.'],
  },
  {
    words: /^music/i,
    fa: ['یه تکه‌ش رو هم بذار بشنویم!', 'همسایه‌ها چی گفتن؟', 'من طبقهٔ پایینم، تشویق می‌کنم.'],
    en: ['Post the sound, please!', 'What did the neighbours say?', 'Encore.'],
  },
  {
    words: /^books/i,
    fa: ['آخرش رو نگو!', 'امانت می‌دی؟ قول می‌دم برگردونم. تقریباً.', 'منم همین رو نصفه گذاشتم. ادامه بدم؟'],
    en: ['No spoilers!', 'Can I borrow it? I nearly always return books.', 'I gave up halfway. Should I go back?'],
  },
  {
    words: /^games/i,
    fa: ['منم بازی!', 'کی برد؟ راستش رو بگو.', 'این بار تاس رو من می‌ریزم.'],
    en: ['Count me in!', 'Who won? The truth, please.', 'I’m rolling next time.'],
  },
  {
    words: /^(stars|travel)/i,
    fa: ['مختصاتش رو بده، بقیه‌ش با من.', 'دفعهٔ بعد یه صندلی خالی نگه دار.', 'چند ساعت راهه؟'],
    en: ['Coordinates, please. I’ll do the rest.', 'Keep a seat free next time.', 'How far is the drive?'],
  },
  {
    words: /باران|ابر|چتر|rain|cloud|umbrella/i,
    fa: ['اینجا سه ماهه نباریده. یه کم بفرست.', 'چتر نبردی، نه؟'],
    en: ['Send some over, it’s been three months.', 'No umbrella, I take it.'],
  },
]

/**
 * These go into the pool for every post, whatever its subject, so each line has to make sense
 * under any picture. They are also what keeps the pool from being empty when no pattern in `ABOUT`
 * matches. The lists differ in length, 33 lines in Persian and 22 in English, so the same subject
 * remark has a smaller share of the pool in Persian.
 */
const ANY: Record<Lang, string[]> = {
  fa: [
    'چه نوری!',
    'قاب بعدی اتاقم پیدا شد.',
    'سه بار برگشتم نگاهش کردم.',
    'این کجاست؟',
    'بالاخره یه پست که عجله نداره.',
    'خیلی خوب بود، مرسی.',
    'ذخیره شد.',
    'متنش از عکس هم بهتره.',
    'دلم تنگ شد، نمی‌دونم برای چی.',
    'منم یه عکس عین این دارم، فقط همه‌ش تاره.',
    'دمت گرم.',
    'رفتم توی فکر.',
    'به خواهرم نشون دادم، گفت دروغه.',
    'رنگ‌هاش 👌',
    'همین امروز لازمش داشتم.',
    'اول متن رو خوندم، بعد عکس رو دیدم، بعد دوباره متن رو.',
    'چقدر آروم.',
    'فرستادمش توی گروه خانوادگی. دعوا شد.',
    'کاش منم اون‌جا بودم.',
    'با این یکی خندیدم، مرسی.',
    'یاد خونهٔ مادربزرگم افتادم.',
    'همیشه وقتی پست می‌ذاری که من کار دارم.',
    'این هفته فقط همین پست.',
    'یکی این رو چاپ کنه بزنه به دیوار.',
    'من بودم یادم می‌رفت عکس بگیرم.',
    'چرا زودتر نگفتی؟!',
    'دلم باز شد.',
    'داستانش رو هم بگو.',
    'حق داری والا.',
    'به‌به!',
    'یه لحظه فکر کردم نقاشیه.',
    'از این بیشتر بذار.',
    'منو ببر.',
  ],
  en: [
    'That light!',
    'Came back to look at this three times.',
    'Where is this?',
    'Finally, a post that’s in no hurry.',
    'The caption’s even better.',
    'I have this exact photo, but blurry.',
    'Saved.',
    'Needed this today.',
    'Showed my sister. She doesn’t believe it.',
    'The colours 👌',
    'Read it, looked at it, read it again.',
    'So calm.',
    'Sent this to the family group. There’s an argument now.',
    'You always post when I’m supposed to be working.',
    'I’d have forgotten to take the photo.',
    'There’s a story here. Go on.',
    'More of these, please.',
    'This made me laugh, thank you.',
    'For a second I thought it was a painting.',
    'Take me with you.',
    'Why am I only hearing about this now?',
    'Fair.',
  ],
}

/**
 * For example, the English poll with topic 'food' and caption 'Settle this before dinner, please.'
 * matches only the food entry. Its three remarks are entered twice and the 22 general ones once,
 * which makes 28 entries. With an even draw, each food remark has a chance of 2 in 28 and each
 * general one 1 in 28.
 */
export const commentsFor = (lang: Lang, { topic = '', caption }: { topic?: string; caption: string }): string[] => {
  // The topic stands first in the tested string, so patterns with `^` react to the topic alone,
  // while the others also find words within the caption. Without a topic the string begins with a
  // space, so a caption that starts with 'Football' doesn't bring up the football remarks. Several
  // entries may match, and then the remarks of all of them are joined. The patterns have no `g`
  // flag, so `test` keeps no position between calls and they can be reused.
  const about = ABOUT.filter(({ words }) => words.test(`${topic} ${caption}`)).flatMap((remarks) => remarks[lang])
  // Comments on the subject are twice as likely.
  return [...about, ...about, ...ANY[lang]]
}

/**
 * A reply is used as it stands: there is no slot for a name or for words from the comment it
 * answers, so a new line should fit after praise, a question or a joke alike. Persian has nine and
 * English eight, and their positions don't correspond.
 */
export const REPLIES: Record<Lang, string[]> = {
  fa: [
    'قربونت ❤️',
    'جات خالی بود.',
    'دفعهٔ بعد با هم.',
    'برات می‌فرستم.',
    'دقیقاً!',
    'خودمم هنوز باورم نشده.',
    'لطف داری.',
    '😂😂',
    'نزدیک خونهٔ ماست، بیا ببین.',
  ],
  en: [
    'Thank you ❤️',
    'Wish you’d been there.',
    'Next time, together.',
    'I’ll send it to you.',
    'Exactly!',
    'Still can’t believe it myself.',
    '😂😂',
    'It’s near my place. Come and see.',
  ],
}
