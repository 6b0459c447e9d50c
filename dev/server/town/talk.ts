/*
 * Picks a resident's reply to a chat message by matching patterns against fixed lines; nothing is
 * generated and no state is kept between calls. `answerTo` settles the language first, then the
 * list of lines: by the kind of the message, else by the first topic whose pattern matches, else
 * from `ELSE`. It then drops the lines that the caller reports as already said and takes one of
 * the rest with the caller's random number. `findWish` is separate: it tells whether a text asks
 * for something that words can't answer. The order of `TOPICS` is part of the logic, because the
 * search stops at the first match.
 */
import type { User } from '../world'

type Lang = 'fa' | 'en'

interface Topic {
  /**
   * Tested in list order, so a broad pattern must stand below the narrow ones that it overlaps.
   * "بازی دیشب" belongs to football, which comes before the general "بازی" of games. "Hi, where
   * are you?" gets a city and not a greeting, since the greeting stands near the end, and the bare
   * question mark comes last of all. The patterns have no `g` flag: with it, `test` would remember
   * a position and skip matches in the next message.
   */
  heard: RegExp
  /**
   * Both languages are needed even if a pattern has words of one only, because topic and language
   * are decided separately. "coffee?" to a resident who doesn't speak English still finds the
   * coffee topic, and is answered from its `fa` lines.
   */
  fa: string[]
  en: string[]
}

/** Topics of conversation, the specific ones first. `{city}` is the city of the resident who answers. */
const TOPICS: Topic[] = [
  {
    heard: /کجایی|کجا زندگی|کدوم شهر|کدام شهر|اهل کجا|where (are you|do you live)|which city/i,
    fa: ['{city}. تو چی؟', '{city}، یه کوچه مونده به بهترین نونوایی شهر.', '{city}ام. اگه اومدی این طرف، چای با من.'],
    en: ['{city}. You?', '{city}, two doors from the best bakery in town.', '{city}. If you’re ever around, tea’s on me.'],
  },
  {
    heard: /چند سالت|چندسال|how old/i,
    fa: ['به اندازه‌ای که زانوم وقت بارون خبر بده 😄', 'روی پروفایلم نوشته، ولی ده سال کمتر حس کن.'],
    en: ['Old enough to stretch before stairs.', 'It’s on my profile. I feel ten years less on Fridays.'],
  },
  {
    heard: /قهوه|کافه|چای|coffee|caf[eé]|\btea\b/i,
    fa: [
      'یه جا می‌شناسم که صندلی‌هاش ناراحته ولی قهوه‌ش نه.',
      'سومی امروزم رو همین الان ریختم.',
      'با شکر یا بی‌شکر؟ جوابت خیلی چیزا رو معلوم می‌کنه.',
    ],
    en: [
      'I know a place: terrible chairs, perfect coffee.',
      'Just poured my third. Don’t tell anyone.',
      'Sugar or no sugar? Choose carefully.',
    ],
  },
  {
    heard: /آهنگ|موسیقی|کنسرت|گوش می‌?دی|\b(song|music|concert|band|listening)\b/i,
    fa: [
      'الان یه آهنگ رو از صبح گذاشتم روی تکرار. همسایه هم حفظش شده.',
      'بفرست گوش بدم! منم یکی برات دارم.',
      'کنسرت هفتهٔ بعد رو دیدی؟ دارم خودم رو راضی می‌کنم که برم.',
    ],
    en: [
      'Same song on repeat since morning. The neighbours know the chorus now.',
      'Send it over! I owe you one back.',
      'Talking myself into a concert next week. It’s not hard.',
    ],
  },
  {
    heard: /کتاب|رمان|می‌?خونی|\b(book|novel|reading)\b/i,
    fa: [
      'دارم یه رمان می‌خونم که همه‌ش توش بارون میاد. دلم خواست.',
      'کتاب خوب؟ بگو چه حالی داری، تا بگم چی بخونی.',
      'صفحهٔ صدم و هنوز نمی‌دونم قاتل کیه. نگو!',
    ],
    en: [
      'Page 100 and I still suspect everyone.',
      'Tell me your mood and I’ll tell you a book.',
      'Reading something where it rains constantly. Highly recommended.',
    ],
  },
  {
    heard: /فیلم|سریال|سینما|\b(film|movie|series|cinema)\b/i,
    fa: [
      'دیشب یکی دیدم که آخرش رو هنوز نفهمیدم. بگم؟',
      'سینما بریم، ولی تیتراژ رو هم تا آخر می‌شینم.',
      'من از اونام که وسط فیلم می‌پرسن «این کی بود؟»',
    ],
    en: [
      'Watched one last night and I’m still arguing with the ending.',
      'I stay for the credits. Fair warning.',
      'I’m the one who asks “wait, who’s that?”',
    ],
  },
  {
    heard: /فوتبال|گل زد|بازی دیشب|پرسپولیس|استقلال|\b(football|match|goal)\b/i,
    fa: [
      'داور رو بگو! نه، اصلاً نگو، فشارم میره بالا.',
      'من بازی رو ایستاده می‌بینم. نشسته گل می‌خوریم.',
      'جمعه‌ها بازی داریم، یه دفاع کم داریم. میای؟',
    ],
    en: [
      'Don’t mention the referee. My doctor forbids it.',
      'I watch standing up. We concede when I sit.',
      'We’re one defender short on Friday. Just saying.',
    ],
  },
  {
    heard: /بازی|منچ|تخته|شطرنج|کوییز|یه دست|\b(game|play|ludo|chess|quiz|backgammon)\b/i,
    fa: ['یه دست بزنیم؟ فقط بعدش قهر نکنیم.', 'هستم! ولی بگم، تاسم همیشه سه میاد.', 'من آماده‌ام. قول می‌دم وسطش نرم چای بریزم.'],
    en: ['I’m in. Loser picks the next song.', 'One round. I said that yesterday too.', 'Ready when you are. I only ever roll threes.'],
  },
  {
    heard: /غذا|ناهار|شام|گشنه|گرسنه|کباب|قورمه|\b(food|lunch|dinner|hungry|kebab|cook)\b/i,
    fa: ['الان گفتی، گشنه‌م شد.', 'ناهار استانبولی داشتیم. ته‌دیگش به کسی نرسید، یعنی به من رسید.', 'بگو چی دوست داری، یه جا سراغ دارم.'],
    en: ['And now I’m hungry. Thanks.', 'We had rice with the crispy bit. Nobody else got any.', 'Tell me what you like. I know a place.'],
  },
  {
    heard: /سفر|مسافرت|شمال|دریا|کوه|\b(travel|trip|sea|mountain|hik)/i,
    fa: ['چمدونم هنوز از سفر قبلی بازه. یعنی آماده‌ام.', 'کوه؟ میام. ولی پایین هم قشنگه‌ها.', 'هر جا آب باشه من خوشم. حتی استخر.'],
    en: [
      'Still haven’t unpacked from the last trip. So, ready.',
      'Mountains? Yes. The bottom’s lovely too, though.',
      'Anywhere with water. Fountains count.',
    ],
  },
  {
    heard: /گربه|سگ|حیوون|\b(cat|dog|pet)s?\b/i,
    fa: ['عکسش رو بفرست. این درخواست نیست، شرطه.', 'گربهٔ ما الان روی کیبورد خواستهٔ خودش رو نوشت: ظظظظظ'],
    en: ['Photo, please. It’s not a request.', 'Our cat just typed her opinion: ;;;;;;;'],
  },
  {
    heard: /خسته|حوصله|ناراحت|دلم گرفته|بد بود|حالم بد|\b(tired|sad|bored|bad day|awful)\b/i,
    fa: [
      'ای وای. می‌خوای تعریف کنی، یا یه چیز بی‌ربط بگم که یادت بره؟',
      'امروز کلاً روز عجیبی بود، منم همین. یه چای بریز، من هستم.',
      'خسته نباشی واقعاً. چی شد؟',
    ],
    en: [
      'Oh no. Want to talk, or shall I say something completely unrelated?',
      'It’s been one of those days here too. I’m around.',
      'I’m sorry. What happened?',
    ],
  },
  {
    heard: /بریم بیرون|ببینمت|همدیگه رو ببینیم|قرار بذاریم|\b(meet|hang out|go out)\b/i,
    fa: ['چه خوب! یه جای شلوغ و روشن، با کیک. پنج‌شنبه چطوره؟', 'یه کم بیشتر حرف بزنیم، بعد. ولی ایده‌ش رو دوست دارم.'],
    en: ['I’d like that. Somewhere busy, with cake. Thursday?', 'Let’s talk a bit more first. But I like the idea.'],
  },
  {
    heard: /شماره|تلگرام|اینستا|واتس|\b(phone number|your number|instagram|telegram)\b/i,
    fa: ['همین‌جا راحتم فعلاً 🙂', 'بذار یه کم همین‌جا حرف بزنیم.'],
    en: ['I’m happy right here for now 🙂', 'Let’s stay here for a bit.'],
  },
  {
    heard: /خداحافظ|فعلاً|شب بخیر|شب‌بخیر|برم بخوابم|\b(bye|good ?night|see you|gotta go)\b/i,
    fa: ['شبت آروم. فردا ادامه می‌دیم؟', 'فعلاً! مراقب خودت باش.', 'برو، ولی اون حرف نصفه موندها.'],
    en: ['Sleep well. To be continued?', 'Bye! Take care.', 'Off you go. We weren’t finished, though.'],
  },
  {
    heard: /مرسی|ممنون|دمت گرم|لطف داری|\b(thanks|thank you|thx)\b/i,
    fa: ['قربونت!', 'خواهش می‌کنم، کاری نکردم که.', 'فدات. نوبت بعدی با تو.'],
    en: ['Any time!', 'Don’t mention it.', 'Your turn next time.'],
  },
  {
    heard: /دوستت دارم|عاشق|خوشگل|زیبایی|جذاب|\b(love you|beautiful|gorgeous|cute)\b/i,
    fa: ['وای، سرخ شدم. حرف رو عوض کنیم: ناهار چی خوردی؟', 'چه زود! ولی مرسی 😊'],
    en: ['I’m blushing. Quick, new topic: what did you have for lunch?', 'That was fast! But thank you 😊'],
  },
  {
    heard: /احمق|خفه|مزخرف|\b(idiot|stupid|shut up)\b/i,
    fa: ['این مدلی نه. هر وقت آروم شدی حرف می‌زنیم.'],
    en: ['Not like this. Let’s talk when you’ve cooled down.'],
  },
  {
    heard: /چطوری|خوبی|چه خبر|حالت|چه می‌?کنی|چیکار|\b(how are you|how’s it|how's it|what’s up|what's up|what are you doing|wyd)\b/i,
    fa: [
      'خوبم، تو خوبی؟ تازه رسیدم خونه و هنوز کفشام پامه.',
      'بد نیستم! داشتم وانمود می‌کردم کار می‌کنم.',
      'سلامتی. یه کم خسته، یه کم گشنه، کلاً خوب.',
      'خوبم. یه خبر خوب بده که بهتر بشم.',
    ],
    en: [
      'Good! Just got home, still wearing my shoes.',
      'Not bad. I was pretending to work.',
      'A bit tired, a bit hungry, mostly fine. You?',
      'Fine! Tell me something good and I’ll be great.',
    ],
  },
  {
    heard: /😂|🤣|هه|خخ|\b(haha|lol|lmao)/i,
    fa: ['جدی گفتم 😂', 'خوبه که می‌خندی، خودم هنوز درگیرشم.'],
    en: ['I was being serious 😂', 'Glad one of us finds it funny.'],
  },
  {
    heard: /^(سلام|درود|های|hi|hey|hello|salam)/i,
    fa: ['سلام! چه به‌موقع، همین الان چای ریختم.', 'سلام سلام، خوبی؟', 'علیک سلام! از این طرفا؟', 'سلام. بالاخره یکی که اول سلام می‌کنه 🙂'],
    en: [
      'Hey! Good timing, the kettle’s just boiled.',
      'Hi hi. How’s your day?',
      'Hello stranger!',
      'Hey. Finally, somebody who says hello first 🙂',
    ],
  },
  {
    heard: /[?؟]\s*$/,
    fa: [
      'سؤال سختیه. تو خودت چی فکر می‌کنی؟',
      'راستش تا حالا بهش فکر نکرده بودم. بله؟ نه؟ شاید؟',
      'بستگی داره. صبح بپرسی یه چیز می‌گم، شب یه چیز دیگه.',
      'اول تو بگو.',
    ],
    en: [
      'Tough one. What do you think?',
      'Never thought about it. Yes? No? Maybe?',
      'Depends. I’d say one thing in the morning and another at night.',
      'You first.',
    ],
  },
]

/**
 * Used in two cases: when neither the kind nor a topic gives any lines, and when the lines found
 * have all been said. The lines must therefore make sense after almost any message, and name no
 * subject of the other person's.
 */
const ELSE: Record<Lang, string[]> = {
  fa: [
    'جدی؟ بعدش چی شد؟',
    'دقیقاً! منم همین رو به خواهرم می‌گفتم.',
    'این رو باید مفصل تعریف کنی.',
    'صبر کن، از اول بگو. حواسم پیش غذا بود.',
    'جالب شد. ادامه بده.',
    'یه روز این رو می‌نویسم و به اسم خودم چاپ می‌کنم.',
    'آره، می‌فهمم چی می‌گی.',
    'خب این یعنی آخر هفته‌ت خوب گذشته.',
  ],
  en: [
    'Really? And then?',
    'Exactly! I was telling my sister the same thing.',
    'That needs the long version.',
    'Wait, start again. I was watching the rice.',
    'Go on, I’m listening.',
    'I’m stealing that sentence.',
    'Yes, I know just what you mean.',
    'Sounds like a good weekend, then.',
  ],
}

/**
 * Keyed by the kind of a message, and stronger than the topics: a photo whose caption mentions
 * coffee gets a line about the photo. A kind without an entry here, such as `text`, falls through
 * to the topics.
 */
const KINDS: Record<string, Record<Lang, string[]>> = {
  photo: {
    fa: ['چه نوری! خودت گرفتی؟', 'این کجاست؟ می‌خوام همین الان اونجا باشم.', 'قابش می‌کردم.'],
    en: ['That light! Did you take it?', 'Where’s this? I want to be there now.', 'I’d frame that.'],
  },
  voice: {
    fa: ['صدات از پشت گوشی هم معلومه که داری لبخند می‌زنی.', 'دو بار گوش دادم. بار اول اتوبوس رد شد.'],
    en: ['I can hear you smiling.', 'Listened twice. A bus went by the first time.'],
  },
  post: {
    fa: ['این رو دیده بودم! نظرها رو هم بخون، بهتر از خودشه.', 'ذخیره کردم. مرسی که یادم بودی.'],
    en: ['I’d seen this! The comments are even better.', 'Saved. Thanks for thinking of me.'],
  },
  sticker: { fa: ['😄', 'این رو از کجا آوردی؟'], en: ['😄', 'Where did you find that one?'] },
  game: { fa: ['اومدم!', 'قبول، ولی گریه نداریم.'], en: ['On my way!', 'Accepted. No tears.'] },
}

/** The language of a text, if it has letters. */
const langOf = (text: string): Lang | null => (/[\u0600-\u06ff]/.test(text) ? 'fa' : /[a-z]{2}/i.test(text) ? 'en' : null)

/** Whether a message asks for a photo, a voice message or a game. */
export function findWish(text: string | null): 'photo' | 'voice' | 'game' | null {
  // An empty text ends here as well as null, so a message without words is no wish.
  if (!text) return null
  // The tests run in the order photo, voice, game, and the first match wins: "send me a photo and
  // a voice message" is a wish for a photo. Word order matters too. Persian has the thing before
  // the verb and English the verb before the thing, so "send me a pic" matches, while "nice photo"
  // doesn't.
  if (/عکس.*(بفرست|بده|ببینم)|(send|show).*(photo|picture|pic)\b/i.test(text)) return 'photo'
  if (/(ویس|صدا).*(بفرست|بده)|بخون برام|(send|leave).*voice|sing/i.test(text)) return 'voice'
  // Mentioning a game isn't enough; the text must propose one. The `.?` in `let.?s` accepts a
  // straight apostrophe, a curly one or none, so "let's play", "let’s play" and "lets play" all
  // give `game`.
  return /(بازی|یه دست).*(کنیم|بزنیم|میای|هستی)|(let.?s|wanna|want to) play/i.test(text) ? 'game' : null
}

/**
 * The part of a message that decides the reply. `text` is null if the message has no words, and
 * the reply then depends on `kind` alone.
 */
interface Heard {
  kind: string
  text: string | null
}

/** A resident's reply. It fits the message, is in a language that they speak, and doesn't repeat their last one. */
export function answerTo(
  person: User,
  { kind, text }: Heard,
  city: Record<Lang, string>,
  said: readonly string[],
  random: () => number,
): string {
  // One character of the Arabic block makes a text Persian, even among English words, and the mark
  // "؟" alone is enough. Two Latin letters in a row make it English. A null text, an emoji or a
  // single "k" gives null, which leaves the choice to the resident's own language.
  const asked = langOf(text ?? '')
  const speaks = (person.me.languages ?? []) as string[]
  // The sender's language wins only if the resident lists it. For "Hello" to somebody with
  // `['fa']`, `asked` is `en`, the list lacks it, and the answer comes in `ways.lang`. A person
  // without `ways` answers in Persian.
  const lang = asked && speaks.includes(asked) ? asked : (person.ways?.lang ?? 'fa')
  // With a null text the patterns see an empty string. None of them matches that, so the topic
  // stays undefined.
  const topic = TOPICS.find(({ heard }) => heard.test(text ?? ''))
  // Each step falls through only on undefined. An unknown kind makes `KINDS[kind]` undefined and
  // the topic is tried next; `ELSE` has both languages, so `lines` is always a list.
  const lines = KINDS[kind]?.[lang] ?? topic?.[lang] ?? ELSE[lang]
  // A string pattern replaces just the first occurrence, so a line can name the city once. The
  // name is taken in the language of the answer, not in that of the question.
  const fill = (line: string) => line.replace('{city}', city[lang])
  // Takes the first list that still has an unsaid line: the fitting lines, then `ELSE`. Filling
  // comes before filtering because `said` is compared with finished text; "{city}. You?" would
  // never equal a sent "Tehran. You?". Example: a sticker has two lines. If one was said, the
  // other is left; if both were, the eight general lines are tried; if those were said too, the
  // sticker lines are allowed again, so the list is never empty.
  const fresh =
    [lines, ELSE[lang]].map((some) => some.map(fill).filter((line) => !said.includes(line))).find((some) => some.length) ?? lines.map(fill)
  // `random` must return at least 0 and less than 1. With three lines, 0.99 gives index 2, while
  // exactly 1 would give index 3 and no line, which the `!` would hide from the type checker.
  return fresh[Math.floor(random() * fresh.length)]!
}
