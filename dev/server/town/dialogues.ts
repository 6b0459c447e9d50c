/**
 * Conversations that a new user finds on the first day. Lines that begin with `>` are the user's own; messages after the last of them are
 * unread. `photo` and `voice` stand for such messages.
 */
interface Dialogue {
  /**
   * The age of the first line when the visitor arrives. Later lines follow at roughly 40 to 90
   * seconds each, so a long dialogue needs a start far enough back: seven lines can span 9
   * minutes.
   */
  minutesAgo: number
  /**
   * The space after `>` is part of the mark, and both characters are cut off before sending.
   * `photo` and `voice` must be the whole line, and such messages come from the friend: `> photo`
   * would be sent as the user's plain text.
   */
  lines: string[]
}

/**
 * The order matters, because dialogues go to friends by position and the later ones are dropped
 * when there are too few friends. Where the user's own line stands decides what is unread: the
 * first dialogue leaves three messages, the third, without such a line, is unread as a whole, and
 * the last three leave none.
 */
export const DIALOGUES: Record<'fa' | 'en', Dialogue[]> = {
  fa: [
    {
      minutesAgo: 24,
      lines: [
        'رسیدی خونه؟',
        '> آره، همین الان. پاهام رو دیگه حس نمی‌کنم.',
        'گفتم که از پله‌ها نریم 😅',
        '> ولی منظره‌ش می‌ارزید.',
        'photo',
        'عکس آخریه خیلی خوب شده، همون که باد زد.',
        'جمعه هم بریم؟ این بار با آسانسور.',
      ],
    },
    {
      minutesAgo: 95,
      lines: [
        '> دستور اون کیک رو می‌فرستی؟',
        'کدوم؟ همون که سوخت یا اون یکی؟',
        '> اون یکی!',
        'پس بنویس: سه تا تخم‌مرغ، یه لیوان ماست، یه لیوان شکر…',
        'نه صبر کن، شکر کمتر. من زیاد ریختم، همه گفتن به‌به ولی نخوردن.',
      ],
    },
    { minutesAgo: 210, lines: ['سلام! از پست دیروزت اومدم. اون کافه هنوز بازه؟', 'می‌خوام آخر هفته مامانم رو ببرم.'] },
    {
      minutesAgo: 400,
      lines: [
        '> کتابت تموم شد؟',
        'دیشب ساعت دو. الان سر کار دارم جلسه رو با چشم باز می‌خوابم.',
        '> ارزش داشت؟',
        'صفحهٔ آخرش رو دو بار خوندم. برات میارمش.',
        '> عالیه، پنج‌شنبه می‌بینمت.',
      ],
    },
    {
      minutesAgo: 1500,
      lines: ['پس بالاخره اومدی اینجا!', 'خوش اومدی. هر چی لازم داشتی بگو، من راه‌وچاهش رو بلدم.', '> مرسی! فعلاً دارم می‌گردم.'],
    },
    { minutesAgo: 2900, lines: ['> دیروز کی برد؟', 'حرفش رو نزنیم.', 'voice', '> 😂'] },
  ],
  en: [
    {
      minutesAgo: 24,
      lines: [
        'Home yet?',
        '> Just now. I can’t feel my legs.',
        'I said we should’ve taken the lift 😅',
        '> The view was worth it, though.',
        'photo',
        'That last photo is great, the one with the wind.',
        'Again on Friday? With the lift this time.',
      ],
    },
    {
      minutesAgo: 95,
      lines: [
        '> Can you send me that cake recipe?',
        'Which one? The burnt one or the other one?',
        '> The other one!',
        'Right: three eggs, a cup of yoghurt, a cup of sugar…',
        'No wait, less sugar. Everyone said “lovely” and nobody had seconds.',
      ],
    },
    { minutesAgo: 210, lines: ['Hi! I’m here because of your post. Is that café still open?', 'I’d like to take my mum at the weekend.'] },
    {
      minutesAgo: 400,
      lines: [
        '> Finished your book?',
        'At two in the morning. I’m asleep in a meeting with my eyes open.',
        '> Worth it?',
        'Read the last page twice. I’ll bring it for you.',
        '> Perfect, see you Thursday.',
      ],
    },
    {
      minutesAgo: 1500,
      lines: ['You finally made it!', 'Welcome. If you need anything, ask. I know where everything is.', '> Thanks! Having a look around.'],
    },
    { minutesAgo: 2900, lines: ['> Who won yesterday?', 'We don’t talk about it.', 'voice', '> 😂'] },
  ],
}

/**
 * Oldest first. The last entry becomes the unread post, so news belongs at the end. Each added
 * entry moves the earlier ones another 26 hours into the past.
 */
export const NEWS: Record<'fa' | 'en', string[]> = {
  fa: [
    'به کیورا خوش آمدید. اینجا خبرهای تازه را زود و کوتاه می‌گوییم.',
    'حالا می‌توانید به نظرها هم با استیکر جواب بدهید.',
    'جام هفتگی هر پنج‌شنبه عصر شروع می‌شود. تا جمعه شب وقت دارید.',
  ],
  en: [
    'Welcome to Kivora. This is where we share news, early and in few words.',
    'You can now answer comments with a sticker.',
    'The weekly cup opens every Thursday evening. You have until Friday night.',
  ],
}
