import type { Bilingual } from '#/core/i18n/locale'
import type { BADGE_GROUPS, Rarity } from '#/core/rules/badges'

export type BadgeGroup = keyof typeof BADGE_GROUPS

export interface BadgeDef {
  id: string
  group: BadgeGroup
  rarity: Rarity
  name: Bilingual
  /** How to earn it, and the text once it is earned. */
  how: Bilingual
  won: Bilingual
  /** It is earned when the count of this metric reaches `target`. */
  metric: string
  target: number
}

type Pair = readonly [fa: string, en: string]
type Row = readonly [id: string, rarity: Rarity, metric: string, target: number, name: Pair, how: Pair, won: Pair]

const pair = ([fa, en]: Pair): Bilingual => ({ fa, en })
const createBadges = (group: BadgeGroup, rows: readonly Row[]): BadgeDef[] =>
  rows.map(([id, rarity, metric, target, name, how, won]) => ({
    id,
    group,
    rarity,
    metric,
    target,
    name: pair(name),
    how: pair(how),
    won: pair(won),
  }))

/** All badges, in the order in which grids show them. */
// biome-ignore format: a badge is easier to compare with the others when it takes two lines
export const BADGES: readonly BadgeDef[] = [
  ...createBadges('start', [
    ['first-step', 'common', 'profile.done', 1, ['قدم اول', 'First step'], ['پروفایلتان را بسازید', 'Build your profile'],
      ['پروفایلتان ساخته شد', 'Your profile is built']],
    ['face', 'common', 'photo', 1, ['یک چهره', 'A face'], ['یک عکس بگذارید', 'Add a photo'],
      ['عکستان را گذاشتید؛ حالا می‌دانند به کی سلام کنند', 'You added a photo: now people know who they’re greeting']],
    ['named', 'common', 'username', 1, ['صاحب‌نام', 'Named'], ['یک نام کاربری انتخاب کنید', 'Pick a username'],
      ['نام کاربری‌تان ثبت شد؛ مبارک صاحبش', 'You picked a username, and it suits you']],
    ['verified', 'rare', 'verified', 1, ['تأییدشده', 'Verified'], ['عکستان را تأیید کنید', 'Verify your photo'],
      ['تأیید شدید؛ خودِ خودتان هستید', 'You’re verified: it really is you']],
    ['complete', 'rare', 'profile.full', 1, ['تمام و کمال', 'Complete'], ['پروفایلتان را ۱۰۰٪ کامل کنید', 'Fill your profile to 100%'],
      ['پروفایلتان ۱۰۰٪ کامل شد؛ جای خالی نماند', 'Your profile is 100% full, not a blank left']],
    ['wanderer', 'common', 'explore.open', 1, ['کنجکاو', 'Curious'], ['سری به کاوش بزنید', 'Take a look at Explore'],
      ['سری به کاوش زدید؛ کنجکاوی جواب داد', 'You took a look at Explore, and it looked back']],
    ['here', 'common', 'location', 1, ['همین‌جا', 'Right here'], ['این نشان دیگر داده نمی‌شود', 'This badge is no longer given'],
      ['روی نقشه‌اید', 'You’re on the map']],
    ['quiz-first', 'common', 'quiz.play', 1, ['اولین سؤال', 'First question'], ['یک کوییز بازی کنید', 'Play one quiz'],
      ['اولین کوییزتان را بازی کردید', 'You played your first quiz']],
    ['hello', 'common', 'chat.start', 1, ['سلام', 'Hello'], ['اولین گفتگویتان را شروع کنید', 'Start your first chat'],
      ['اولین سلام را گفتید؛ سخت‌ترینش همین بود', 'You said the first hello, and that’s the hardest one']],
    ['giver', 'common', 'gift.sent', 1, ['دست‌ودل‌باز', 'Giver'], ['اولین هدیه‌تان را بفرستید', 'Send your first gift'],
      ['اولین هدیه‌تان رفت؛ یکی الان لبخند می‌زند', 'Your first gift is on its way to a smile']],
  ]),
  ...createBadges('social', [
    ['heart-10', 'common', 'like.sent', 10, ['ده قلب', 'Ten hearts'], ['۱۰ نفر را لایک کنید', 'Like 10 people'],
      ['ده نفر را لایک کردید', 'You liked ten people']],
    ['heart-100', 'rare', 'like.sent', 100, ['صد قلب', 'A hundred hearts'], ['۱۰۰ نفر را لایک کنید', 'Like 100 people'],
      ['صد نفر را لایک کردید؛ قلبتان جا دارد', 'You liked a hundred people: a roomy heart']],
    ['liked-50', 'rare', 'like.got', 50, ['به‌چشم‌آمده', 'Noticed'], ['۵۰ لایک بگیرید', 'Get 50 likes'],
      ['پنجاه لایک گرفتید؛ حواسشان به شماست', 'You got fifty likes: heads are turning']],
    ['match-1', 'common', 'match', 1, ['اولین آشنایی', 'First match'], ['با یک نفر همدیگر را بپسندید', 'Get one match'],
      ['اولین آشنایی‌تان جور شد؛ نوبت سلام است', 'You got your first match: time to say hello']],
    ['match-25', 'epic', 'match', 25, ['بیست‌وپنج آشنایی', 'Twenty-five matches'], ['با ۲۵ نفر همدیگر را بپسندید', 'Get 25 matches'],
      ['با ۲۵ نفر همدیگر را پسندیدید؛ یک کلاس پُر', 'You got 25 matches: that’s a full classroom']],
    ['talker', 'rare', 'msg.sent', 100, ['خوش‌صحبت', 'Talker'], ['۱۰۰ پیام بفرستید', 'Send 100 messages'],
      ['صد پیام فرستادید و هنوز حرف دارید', 'You sent 100 messages and still have more to say']],
    ['quick', 'rare', 'reply.fast', 10, ['حاضرجواب', 'Quick draw'],
      ['۱۰ بار تا پنج دقیقه جواب بدهید', 'Reply within five minutes, 10 times'],
      ['ده بار زیر پنج دقیقه جواب دادید', 'You replied within five minutes, ten times over']],
    ['nightowl', 'rare', 'night', 1, ['جغد شب', 'Night owl'],
      ['بین ۲ تا ۵ صبح آنلاین باشید', 'Be online between 2 and 5 a.m.'],
      ['نیمه‌شب بیدار بودید؛ ماه هم شما را دید', 'You were up before five: the moon saw you too']],
    ['magnet', 'epic', 'views', 1000, ['آهن‌ربا', 'Magnet'], ['پروفایلتان ۱٬۰۰۰ بار دیده شود', 'Get 1,000 profile views'],
      ['پروفایلتان ۱٬۰۰۰ بار دیده شد', 'Your profile was viewed 1,000 times']],
    ['famous', 'legend', 'like.got', 500, ['مشهور', 'Famous'], ['۵۰۰ لایک بگیرید', 'Get 500 likes'],
      ['۵۰۰ لایک گرفتید؛ امضا هم می‌دهید؟', 'You got 500 likes. Are you signing autographs?']],
  ]),
  ...createBadges('game', [
    ['quiz-win', 'common', 'quiz.win', 1, ['اولین برد', 'First win'], ['یک کوییز را ببرید', 'Win a quiz'],
      ['یک کوییز را بردید', 'You won a quiz']],
    ['quiz-25', 'epic', 'quiz.win', 25, ['بیست‌وپنج برد', 'Twenty-five wins'], ['۲۵ کوییز را ببرید', 'Win 25 quizzes'],
      ['۲۵ کوییز را بردید؛ دایرةالمعارف دوپا', 'You won 25 quizzes, you walking encyclopedia']],
    ['perfect', 'epic', 'quiz.perfect', 1, ['بی‌نقص', 'Flawless'],
      ['یک دور را بدون اشتباه تمام کنید', 'Finish a round with no mistakes'],
      ['یک دور را بدون حتی یک اشتباه تمام کردید', 'You finished a round without a single mistake']],
    ['streak-5', 'rare', 'quiz.streak', 5, ['پنج برد پیاپی', 'Five in a row'], ['پنج بار پشت سر هم ببرید', 'Win five in a row'],
      ['پنج بار پشت سر هم بردید', 'You won five in a row']],
    ['ludo-win', 'common', 'ludo.win', 1, ['اولین منچ', 'First Ludo'], ['یک دست منچ را ببرید', 'Win a game of Ludo'],
      ['یک دست منچ را بردید؛ همه به خانه رسیدند', 'You won a game of Ludo: everyone’s home']],
    ['ludo-25', 'epic', 'ludo.win', 25, ['استاد منچ', 'Ludo master'], ['۲۵ دست منچ را ببرید', 'Win 25 games of Ludo'],
      ['۲۵ دست منچ را بردید؛ تاس شما را می‌شناسد', 'You won 25 games of Ludo: the dice know you']],
    ['comeback', 'rare', 'ludo.comeback', 1, ['بازگشت', 'Comeback'],
      ['از آخر بیایید و اول شوید', 'Come last, finish first'],
      ['آخر بودید و اول شدید', 'You were last and finished first']],
    ['three-six', 'rare', 'dice.six', 1, ['سه تا شش', 'Three sixes'],
      ['سه بار پشت سر هم شش بیاورید', 'Roll three sixes in a row'],
      ['سه بار پشت سر هم شش آوردید؛ ما هم باورمان نشد', 'You rolled three sixes in a row. We checked twice']],
    ['contender', 'rare', 'tournament', 1, ['مدعی', 'Contender'], ['در یک جام شرکت کنید', 'Enter a tournament'],
      ['وارد یک جام شدید', 'You entered a tournament']],
    ['champion', 'legend', 'season.rank1', 1, ['قهرمان فصل', 'Season champion'],
      ['فصل را با رتبهٔ یک تمام کنید', 'Finish a season at number one'],
      ['فصل را با رتبهٔ یک تمام کردید؛ بالاتر از شما فقط آسمان بود', 'You finished a season at number one: only sky above you']],
    ['path-ludo', 'epic', 'path.ludo', 1, ['راه‌بلد منچ', 'Ludo pathfinder'],
      ['چالش‌های منچ را تمام کنید', 'Finish the Ludo challenges'],
      ['چالش‌های منچ را تمام کردید', 'You finished the Ludo challenges']],
    ['path-ludo2', 'epic', 'path.ludo2', 1, ['راه‌بلد دوئل', 'Duel pathfinder'],
      ['چالش‌های دوئل منچ را تمام کنید', 'Finish the Ludo Duel challenges'],
      ['چالش‌های دوئل منچ را تمام کردید', 'You finished the Ludo Duel challenges']],
    ['path-quiz', 'epic', 'path.quiz', 1, ['راه‌بلد کوییز', 'Quiz pathfinder'],
      ['چالش‌های کوییز را تمام کنید', 'Finish the Quiz challenges'],
      ['چالش‌های کوییز را تمام کردید', 'You finished the Quiz challenges']],
  ]),
  ...createBadges('gift', [
    ['gift-10', 'common', 'gift.sent', 10, ['ده هدیه', 'Ten gifts'], ['۱۰ هدیه بفرستید', 'Send 10 gifts'],
      ['ده هدیه فرستادید', 'You sent ten gifts']],
    ['gift-50', 'epic', 'gift.sent', 50, ['پنجاه هدیه', 'Fifty gifts'], ['۵۰ هدیه بفرستید', 'Send 50 gifts'],
      ['پنجاه هدیه فرستادید؛ کاغذکادو تمام شد', 'You sent fifty gifts: we’re out of wrapping paper']],
    ['legend-gift', 'legend', 'gift.tier5', 1, ['دست طلایی', 'Golden hand'], ['یک هدیهٔ افسانه‌ای بفرستید', 'Send a legendary gift'],
      ['یک هدیهٔ افسانه‌ای فرستادید؛ تعریفش می‌کنند', 'You sent a legendary gift, the kind people tell stories about']],
    ['got-10', 'common', 'gift.got', 10, ['ده دریافتی', 'Ten received'], ['۱۰ هدیه بگیرید', 'Receive 10 gifts'],
      ['ده هدیه گرفتید', 'You received ten gifts']],
    ['got-100', 'epic', 'gift.got', 100, ['صد دریافتی', 'A hundred received'], ['۱۰۰ هدیه بگیرید', 'Receive 100 gifts'],
      ['صد هدیه گرفتید؛ قفسهٔ دوم را سفارش بدهید', 'You received a hundred gifts: order a second shelf']],
    ['shelf', 'rare', 'gift.kinds', 25, ['قفسهٔ پر', 'Full shelf'],
      ['۲۵ نوع هدیهٔ مختلف داشته باشید', 'Keep 25 different kinds of gift'],
      ['۲۵ نوع هدیه دارید؛ یک موزهٔ کوچک', 'You keep 25 kinds of gift: a small museum']],
    ['santa', 'rare', 'gift.people', 10, ['بابانوئل', 'Santa'], ['به ۱۰ نفر مختلف هدیه بدهید', 'Give to 10 different people'],
      ['به ده نفر مختلف هدیه دادید، آن هم بدون گوزن', 'You gave to ten different people, no reindeer needed']],
    ['star-once', 'common', 'boost', 1, ['یک ساعت ستاره', 'An hour as a star'], ['یک بار ستاره شوید', 'Be a star once'],
      ['یک بار ستاره شدید؛ خوب درخشیدید', 'You were a star, and you shone']],
    ['whale', 'legend', 'gems.spent', 3000, ['ولخرج', 'Big spender'], ['۳٬۰۰۰ الماس خرج کنید', 'Spend 3,000 gems'],
      ['۳٬۰۰۰ الماس خرج کردید؛ نهنگ‌ها کلاه برمی‌دارند', 'You spent 3,000 gems: whales tip their hats']],
  ]),
  ...createBadges('loyal', [
    ['streak-7', 'common', 'streak', 7, ['یک هفته', 'One week'], ['۷ روز پشت سر هم سر بزنید', 'Show up 7 days in a row'],
      ['هفت روز پشت سر هم آمدید', 'You showed up seven days in a row']],
    ['streak-30', 'rare', 'streak', 30, ['یک ماه', 'One month'], ['۳۰ روز پشت سر هم سر بزنید', 'Show up 30 days in a row'],
      ['سی روز پشت سر هم آمدید، جمعه‌ها هم', 'You showed up 30 days in a row, Fridays too']],
    ['streak-100', 'epic', 'streak', 100, ['صد روز', 'A hundred days'], ['۱۰۰ روز پشت سر هم سر بزنید', 'Show up 100 days in a row'],
      ['صد روز پشت سر هم آمدید؛ چراغ را برایتان روشن می‌گذاریم', 'You showed up 100 days in a row: we’ll leave the light on']],
    ['season', 'rare', 'season.done', 1, ['یک فصل کامل', 'A whole season'], ['یک فصل را تا آخر بمانید', 'See a season through'],
      ['یک فصل را تا آخر ماندید', 'You saw a season through']],
    ['wheel-10', 'common', 'wheel.spin', 10, ['ده چرخش', 'Ten spins'], ['۱۰ بار گردونه را بچرخانید', 'Spin the wheel 10 times'],
      ['ده بار گردونه را چرخاندید', 'You spun the wheel ten times']],
    ['jackpot', 'epic', 'wheel.jackpot', 1, ['جایزهٔ بزرگ', 'Jackpot'],
      ['جایزهٔ بزرگ گردونه را ببرید', 'Hit the wheel’s big prize'],
      ['جایزهٔ بزرگ گردونه را بردید', 'You hit the wheel’s big prize']],
    ['invite-1', 'common', 'invite', 1, ['اولین دعوت', 'First invite'], ['یک نفر را دعوت کنید', 'Invite one person'],
      ['اولین مهمانتان رسید', 'You invited someone, and they came']],
    ['invite-10', 'epic', 'invite', 10, ['ده دعوت', 'Ten invites'], ['۱۰ نفر را دعوت کنید', 'Invite 10 people'],
      ['ده نفر با دعوت شما آمدند؛ سفره را بزرگ‌تر کنید', 'You invited ten people: get a bigger table']],
    ['invite-50', 'legend', 'invite', 50, ['پنجاه دعوت', 'Fifty invites'], ['۵۰ نفر را دعوت کنید', 'Invite 50 people'],
      ['پنجاه نفر با دعوت شما آمدند؛ این دیگر محلهٔ شماست', 'You invited fifty people: it’s your neighbourhood now']],
    ['year', 'epic', 'days', 365, ['یک سال', 'One year'], ['یک سال با کیورا بمانید', 'Stay a year'],
      ['یک سال با هم بودیم', 'You stayed a year: happy anniversary']],
    ['founder', 'legend', 'founder', 1, ['روز اول', 'Day one'],
      ['پیش از پایان ثبت‌نام زودهنگام بیایید', 'Join before early sign-ups close'],
      ['از روز اول اینجا بودید', 'You were here on day one']],
  ]),
]

const byId = new Map(BADGES.map((badge) => [badge.id, badge]))

export const badgeById = (id: string | null | undefined): BadgeDef | undefined => byId.get(id ?? '')

export const badgeArtUrl = (id: string): string | undefined => (byId.has(id) ? `/badges/${id}.webp` : undefined)

/** When each badge was earned, as the server sends it. */
export type Earned = Readonly<Record<string, unknown>>
type Counts = Readonly<Record<string, number>>

export const isBadgeEarned = (earned: Earned, id: string): boolean => Object.hasOwn(earned, id)

/** Badges for something that the app no longer does, such as reading the phone's position. */
const CLOSED: readonly string[] = ['here']

/** The badges that the user has or can earn. */
export const badgesFor = (earned: Earned): readonly BadgeDef[] =>
  BADGES.filter(({ id }) => !CLOSED.includes(id) || isBadgeEarned(earned, id))
/** The server may have newer badges, which `badgesFor` doesn't count either. */
export const earnedCount = (earned: Earned): number => Object.keys(earned).filter((id) => byId.has(id)).length

/** From 0 to 1. */
export const badgeProgress = ({ id, metric, target }: BadgeDef, counts: Counts, earned: Earned): number =>
  isBadgeEarned(earned, id) ? 1 : Math.min((counts[metric] ?? 0) / target, 1)

/** The badge that is closest to completion; of equal ones, the one with the smallest target. */
export function nextBadge(counts: Counts, earned: Earned): BadgeDef | undefined {
  let next: BadgeDef | undefined
  let best = -1
  for (const badge of badgesFor(earned)) {
    if (isBadgeEarned(earned, badge.id)) continue
    const progress = badgeProgress(badge, counts, earned)
    if (progress < best || (progress === best && badge.target >= next!.target)) continue
    next = badge
    best = progress
  }
  return next
}
