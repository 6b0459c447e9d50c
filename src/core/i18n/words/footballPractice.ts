/*
 * Supplies the Persian and English text for a guided football practice that moves from short
 * drills to a one-minute match and then to a reward. The drills aim, power, angle and defend share
 * one shape: a heading, an instruction and a line for success. Hints under live speak to a player
 * who is still pulling the disc, while those under miss explain a shot that has already failed.
 * The match entries cover goals for and against, and the closing entries cover the result and the
 * reward.
 */
import type { Words } from '../words'

/**
 * Placeholders must keep the same names in both languages, because one set of values has to fill
 * either text: n = 2 and total = 4 give “Drill 2 of 4”. English writes {n|coin|coins} to carry a
 * singular and a plural, while Persian keeps the noun unchanged after a number and needs just {n}.
 * The later text allows for a reward still on its way, whereas none says there is nothing to
 * collect, so swapping them would mislead a player who is waiting. The match text also promises
 * that the leaderboard is unaffected.
 */
export const footballPractice = {
  'football.practice.leave': { fa: 'خروج از تمرین', en: 'Leave practice' },
  'football.practice.step': { fa: 'تمرین {n} از {total}', en: 'Drill {n} of {total}' },
  'football.practice.skip': { fa: 'رد شدن', en: 'Skip' },
  'football.practice.aim.head': { fa: 'مهره را عقب بکشید', en: 'Pull the disc back' },
  'football.practice.aim.sub': {
    fa: 'رهایش که کنید، به سمت مقابل می‌رود و توپ را به دروازه می‌زند.',
    en: 'Let go and it flies the other way, into the ball and on to the goal.',
  },
  'football.practice.power.head': { fa: 'این بار محکم بزنید', en: 'Now hit it hard' },
  'football.practice.power.sub': {
    fa: 'دروازه دور است. هرچه بیشتر عقب بکشید، ضربه محکم‌تر می‌شود.',
    en: 'The goal is far away. The further you pull, the harder the shot.',
  },
  'football.practice.angle.head': { fa: 'از پشت توپ بزنید', en: 'Strike from behind the ball' },
  'football.practice.angle.sub': {
    fa: 'توپ از جایی که مهره به آن می‌خورد دور می‌شود. نقطه‌چین راه را نشان می‌دهد.',
    en: 'The ball runs away from where the disc meets it. The dots show you the way.',
  },
  'football.practice.defend.head': { fa: 'خطر را دور کنید', en: 'Clear the danger' },
  'football.practice.defend.sub': {
    fa: 'توپ نزدیک دروازهٔ شماست. آن را از خط سبز رد کنید.',
    en: 'The ball is close to your goal. Send it past the green line.',
  },
  'football.practice.live.release': { fa: 'رها کنید!', en: 'Let go!' },
  'football.practice.live.harder': { fa: 'بیشتر بکشید', en: 'Pull further' },
  'football.practice.live.aim': { fa: 'کمی بچرخانید', en: 'Turn it a little' },
  'football.practice.aim.done': { fa: 'گل! همین است.', en: 'Goal! That’s it.' },
  'football.practice.power.done': { fa: 'چه ضربه‌ای!', en: 'What a shot!' },
  'football.practice.angle.done': { fa: 'دقیق و تمیز!', en: 'Clean and precise!' },
  'football.practice.defend.done': { fa: 'خطر رفع شد!', en: 'Danger cleared!' },
  'football.practice.miss.short': { fa: 'توپ نرسید. بیشتر عقب بکشید.', en: 'It fell short. Pull further back.' },
  'football.practice.miss.wide': { fa: 'به هدف نخورد. جهت را کمی عوض کنید.', en: 'Off target. Turn your pull a little.' },
  'football.practice.miss.again': { fa: 'نزدیک بود! یک بار دیگر.', en: 'So close! Once more.' },
  'football.practice.miss.own': {
    fa: 'آن دروازهٔ خودتان بود! به سمت دروازهٔ مقابل بزنید.',
    en: 'That was your own goal! Shoot at the other one.',
  },
  'football.practice.match.head': { fa: 'حالا یک بازی کامل', en: 'Now a whole match' },
  'football.practice.match.sub': {
    fa: 'یک دقیقه با کامپیوتر. در رتبه‌بندی حساب نمی‌شود.',
    en: 'One minute against the computer. It doesn’t count for the leaderboard.',
  },
  'football.practice.match.scored': { fa: 'گل زدید!', en: 'You scored!' },
  'football.practice.match.conceded': { fa: 'گل خوردید', en: 'They scored' },
  'football.practice.done.title': { fa: 'آمادهٔ میدان هستید', en: 'You’re ready to play' },
  'football.practice.done.win': { fa: '{a} بر {b} بردید', en: 'You won {a}–{b}' },
  'football.practice.done.lose': { fa: '{a} بر {b} باختید', en: 'You lost {a}–{b}' },
  'football.practice.done.draw': { fa: '{a} بر {b} مساوی کردید', en: 'You drew {a}–{b}' },
  'football.practice.claim': { fa: 'دریافت جایزه', en: 'Get your reward' },
  'football.practice.got': { fa: '{n} سکه گرفتید', en: 'You got {n|coin|coins}' },
  'football.practice.later': {
    fa: 'جایزهٔ تمرین یک بار است. اگر هنوز نگرفته‌اید، باید کمی بعد به حسابتان برسد.',
    en: 'The reward comes once. If you haven’t had it yet, it should reach your account later.',
  },
  'football.practice.none': {
    fa: 'جایزهٔ تمرین فقط یک بار است و الان چیزی برای دریافت نیست.',
    en: 'The reward comes only once, and there’s nothing to collect now.',
  },
  'football.practice.back': { fa: 'برگشت به فوتبال', en: 'Back to football' },
} satisfies Words<'football.practice'>
