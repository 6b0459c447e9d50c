/*
 * Provides the texts for a game's challenges: progress towards the next prize, the claiming of a
 * reward and its result, and the kinds of challenge.
 */
import { PLAY } from '../phrases'
import type { Words } from '../words'

/**
 * `challenges.unsure` promises that a second tap adds the reward once, which holds only if a
 * repeated claim doesn't pay twice; `challenges.failed` says outright that nothing was added.
 * `{n|step|steps}` brings its own number: 1 gives “1 step to go”, 4 gives “4 steps to go”.
 * `challenges.card` puts into a sentence what `challenges.cardCount` shows as “2/5”.
 */
export const challenges = {
  'challenges.title': { fa: 'چالش‌ها', en: 'Challenges' },
  'challenges.sub': { fa: 'چالش کامل‌شده', en: 'Challenge complete' },
  'challenges.next': { fa: 'جایزهٔ بزرگ بعدی', en: 'Next big prize' },
  'challenges.finished': { fa: 'همهٔ چالش‌های این بازی را کامل کرده‌اید', en: 'You’ve finished every challenge of this game' },
  'challenges.left': { fa: '{n} مرحله مانده', en: '{n|step|steps} to go' },
  'challenges.claim': { fa: 'دریافت جایزه', en: 'Claim' },
  'challenges.failed': { fa: 'جایزه اضافه نشد. دوباره امتحان کنید.', en: 'The reward wasn’t added. Try again.' },
  'challenges.unsure': {
    fa: 'هنوز پاسخی نرسیده. دوباره بزنید؛ جایزه یک بار اضافه می‌شود.',
    en: 'No answer yet. Tap again: the reward is added once.',
  },
  'challenges.cardCount': { fa: '{done}/{total}', en: '{done}/{total}' },
  'challenges.card': { fa: 'چالش‌های {name}: {done} از {total}', en: '{name} challenges: {done} of {total}' },
  'challenges.cardReady': { fa: 'چالش‌های {name}: یک جایزه آمادهٔ دریافت است', en: '{name} challenges: a reward is ready' },
  'challenges.done': { fa: 'دریافت‌شده‌ها', en: 'Claimed' },
  'challenges.kind.play': PLAY,
  'challenges.kind.win': { fa: 'برد', en: 'Win' },
  'challenges.kind.perfect': { fa: 'بی‌اشتباه', en: 'Flawless' },
  'challenges.kind.streak': { fa: 'پشت‌سرهم', en: 'In a row' },
  'challenges.kind.comeback': { fa: 'بازگشت', en: 'Comeback' },
} satisfies Words<'challenges'>
