/*
 * Covers a person's level: the news of a new one, the explanation of how points are earned, the
 * tiers, and the sharing of a level card. The ways to earn follow one pattern: `.each` tells the
 * gain per game, mission or day, while `.one` and `.many` tell how many are needed. Such a phrase
 * fits the `{count}` of `level.way.need`, so that "One game" and level 5 give "One game to level
 * 5". Names of other apps and some shared wording come from `phrases`, where one edit reaches all
 * their uses.
 */
import { INSTAGRAM, KIVORA, MORE, N_GAMES, TELEGRAM, WHATSAPP } from '../phrases'
import type { Words } from '../words'

/**
 * The meaning of a placeholder differs by key. In `level.how.intro`, `{n}` is the missing points
 * and `{m}` the level: 120 and 5 give "120 more points and you reach level 5", and 1 gives "1 more
 * point". In `level.toLevel` and `level.up.title`, `{n}` is the level itself. A value that is not
 * passed leaves its braces in the text. `{name}` in the tier texts takes a tier's own text, as in
 * "Your tier: Emerald". `level.tier.now` shares the prefix of those names, so no tier can be
 * called `now`.
 */
export const level = {
  'level.title': { fa: 'سطح شما', en: 'Your level' },
  'level.open': { fa: 'سطح و پیشرفت', en: 'Level and progress' },
  'level.up.title': { fa: 'به سطح {n} رسیدید', en: 'Level {n} reached' },
  'level.up.worn': {
    fa: 'نشان تازه‌تان از حالا در بازی‌ها کنار نامتان و روی کارت پروفایلتان دیده می‌شود.',
    en: 'Your new badge now shows beside your name in games and on your profile card.',
  },
  'level.up.tier': { fa: 'سنگ تازه: {name}', en: 'New tier: {name}' },

  // These follow the number of missing points and form one line with it.
  'level.xp': { fa: 'امتیاز تجربه', en: 'XP' },
  'level.toLevel': { fa: 'تا سطح {n}', en: 'to level {n}' },

  'level.how.title': { fa: 'سطحم چطور بالا می‌رود؟', en: 'How does my level go up?' },
  'level.how.sub': { fa: 'بازی، مأموریت و ورود روزانه امتیاز دارند', en: 'Games, missions and daily sign-ins earn points' },
  'level.how.intro': {
    fa: 'هرکدام از این‌ها امتیاز دارد. با {n} امتیاز دیگر به سطح {m} می‌رسید.',
    en: 'Each of these earns points. {n|more point|more points} and you reach level {m}.',
  },
  'level.way.need': { fa: '{count} تا سطح {n}', en: '{count} to level {n}' },
  'level.way.game': { fa: 'بازی کنید', en: 'Play a game' },
  'level.way.game.each': { fa: 'هر بازی تا {n} امتیاز', en: 'Up to {n|point|points} per game' },
  'level.way.game.one': { fa: 'یک بازی', en: 'One game' },
  'level.way.game.many': N_GAMES,
  'level.way.mission': { fa: 'یک مأموریت را تمام کنید', en: 'Finish a mission' },
  'level.way.mission.each': { fa: 'هر مأموریت {n} امتیاز', en: '{n|point|points} per mission' },
  'level.way.mission.one': { fa: 'یک مأموریت', en: 'One mission' },
  'level.way.mission.many': { fa: '{n} مأموریت', en: '{n|mission|missions}' },
  'level.way.daily': { fa: 'هر روز به کیورا سر بزنید', en: 'Open the app each day' },
  'level.way.daily.each': { fa: 'هر روز {n} امتیاز', en: '{n|point|points} per day' },
  'level.way.daily.one': { fa: 'یک روز سر زدن', en: 'One day of signing in' },
  'level.way.daily.many': { fa: '{n} روز سر زدن', en: '{n|day|days} of signing in' },

  'level.stones': { fa: 'سنگ‌ها', en: 'Tiers' },
  'level.stone.next': { fa: 'سنگ بعدی، {name}، از سطح {n}', en: 'Next tier, {name}, from level {n}' },
  'level.tier.now': { fa: 'سنگ شما: {name}', en: 'Your tier: {name}' },
  'level.tier.emerald': { fa: 'زمرد', en: 'Emerald' },
  'level.tier.turquoise': { fa: 'فیروزه', en: 'Turquoise' },
  'level.tier.lapis': { fa: 'لاجورد', en: 'Lapis' },
  'level.tier.amethyst': { fa: 'آمتیست', en: 'Amethyst' },
  'level.tier.rose': { fa: 'کوارتز صورتی', en: 'Rose quartz' },
  'level.tier.agate': { fa: 'عقیق', en: 'Agate' },
  'level.tier.gold': { fa: 'طلا', en: 'Gold' },
  'level.tier.ruby': { fa: 'یاقوت', en: 'Ruby' },
  'level.tier.galaxy': { fa: 'کهکشان', en: 'Galaxy' },

  'level.invite': { fa: 'دعوت دوستان', en: 'Invite friends' },
  'level.share': { fa: 'اشتراک‌گذاری', en: 'Share' },
  'level.share.title': { fa: 'اشتراک‌گذاری سطح {n}', en: 'Share level {n}' },
  'level.share.post': { fa: 'پست', en: 'Post' },
  'level.share.story': { fa: 'استوری', en: 'Story' },
  'level.share.inApp': { fa: 'انتشار در کیورا', en: 'Post on Kivora' },
  'level.share.to.instagram': INSTAGRAM,
  'level.share.to.telegram': TELEGRAM,
  'level.share.to.whatsapp': WHATSAPP,
  'level.share.to.save': { fa: 'ذخیره در گالری', en: 'Save to gallery' },
  'level.share.to.more': MORE,
  'level.share.text': { fa: 'در کیورا به سطح {n} رسیدم.', en: 'I reached level {n} on Kivora.' },
  'level.share.saved': { fa: 'کارت در گالری ذخیره شد', en: 'Card saved to the gallery' },
  'level.share.notInstalled': {
    fa: '{app} نصب نیست، پس فهرست برنامه‌ها باز شد',
    en: '{app} isn’t installed, so the app list opened',
  },
  'level.share.linkOnly': {
    fa: 'لینک دعوت کپی شد. این نسخهٔ برنامه نمی‌تواند عکس را بفرستد.',
    en: 'Invite link copied. This version of the app can’t send the picture.',
  },
  'level.share.failed': { fa: 'کارت فرستاده نشد', en: 'The card was not sent' },

  'level.card.head': { fa: 'به سطح {n} رسیدم', en: 'I reached level {n}' },
  'level.card.tier': { fa: 'سنگ {name}', en: '{name} tier' },
  'level.card.brand': KIVORA,
  'level.card.invite': { fa: 'دعوت من به کیورا', en: 'My invite to Kivora' },
} satisfies Words<'level'>
