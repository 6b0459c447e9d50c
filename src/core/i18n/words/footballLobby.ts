import { ENTER_A_CODE, LEADERBOARD, MINUTES, PLAY, PLAY_A_FRIEND } from '../phrases'
import type { Words } from '../words'

/** Finding a football match, and inviting a friend to one. */
export const footballLobby = {
  'football.lobby.title': { fa: 'فوتبال', en: 'Football' },
  'football.lobby.tab.lobby': PLAY,
  'football.lobby.tab.shop': { fa: 'رختکن', en: 'Kit' },
  'football.lobby.tab.ranking': LEADERBOARD,
  'football.lobby.tab.cups': { fa: 'جام‌ها', en: 'Cups' },
  'football.lobby.hero.title': { fa: 'تیم شما آماده است', en: 'Your team is ready' },
  'football.lobby.hero.sub': { fa: 'پنج مهره، یک توپ، یک حریف', en: 'Five discs, one ball, one opponent' },

  'football.lobby.find': { fa: 'شروع بازی', en: 'Play now' },
  'football.lobby.find.sub': { fa: 'با هر کس که آماده است', en: 'Against whoever is ready' },

  'football.lobby.set.minutes': { fa: 'زمان بازی', en: 'Length' },
  'football.lobby.set.formation': { fa: 'چینش', en: 'Formation' },
  'football.lobby.set.owned': { fa: 'آنچه دارید', en: 'What you own' },
  'football.lobby.set.more': { fa: 'بیشتر، در رختکن', en: 'Find more in Kit' },
  'football.lobby.minutes': MINUTES,
  'football.formation.classic': { fa: 'متعادل', en: 'Balanced' },
  'football.formation.classic.sub': { fa: 'دو مدافع، دو مهاجم', en: 'Two at the back, two up front' },
  'football.formation.attack': { fa: 'هجومی', en: 'Attack' },
  'football.formation.attack.sub': { fa: 'سه مهاجم، یک مدافع', en: 'Three up front, one at the back' },
  'football.formation.defense': { fa: 'دفاعی', en: 'Defence' },
  'football.formation.defense.sub': { fa: 'سه مدافع، یک مهاجم', en: 'Three at the back, one up front' },

  'football.juggle.title': { fa: 'روپایی', en: 'Keepy-uppy' },
  'football.juggle.invite': { fa: 'تا حریف برسد، روپایی بزنید', en: 'Play keepy-uppy while you wait' },
  'football.juggle.hint': { fa: 'روی توپ بزنید', en: 'Tap the ball' },
  'football.juggle.streak': { fa: 'پشت سر هم', en: 'in a row' },
  'football.juggle.best': { fa: 'بهترین شما در این گوشی: {n}', en: 'Your best on this phone: {n}' },
  'football.vs.title': { fa: 'بازی شروع می‌شود', en: 'The game begins' },
  'football.vs.found': { fa: 'حریف شما', en: 'Your opponent' },
  'football.vs.go': { fa: 'شروع!', en: 'Go!' },
  'football.warmup.title': { fa: 'زمین را آماده می‌کنیم', en: 'Getting the pitch ready' },

  'football.lobby.cup.banner': {
    fa: '«بازی در جام» برای {name} حساب می‌شود، ولی بازی با دوستان نه.',
    en: '“Play for the cup” counts for the {name}. Games with friends don’t.',
  },
  'football.lobby.cup.play': { fa: 'بازی در جام', en: 'Play for the cup' },
  'football.lobby.cup.leave': { fa: 'بازی معمولی', en: 'Normal game' },
  'football.lobby.cups.none': { fa: 'فعلاً جام فوتبالی در راه نیست', en: 'No football cup right now' },
  'football.lobby.cups.account': { fa: 'برای جام‌های فوتبال، حساب لازم است', en: 'You need an account for football cups' },

  'football.lobby.friend': PLAY_A_FRIEND,
  'football.lobby.friend.sub': { fa: 'میز باز کنید و کدش را بفرستید', en: 'Open a table and send its code' },
  'football.lobby.code': ENTER_A_CODE,
  'football.lobby.code.sub': { fa: 'سر میز دوستتان بنشینید', en: 'Join your friend’s table' },
  'football.lobby.invite.title': { fa: 'یک بلیت برای دوستتان', en: 'A ticket for your friend' },
  'football.lobby.invite.sub': { fa: 'دوست تازه‌وارد می‌تواند هدیه بگیرد', en: 'Friends who are new can get a gift' },

  'football.practice.card.title': { fa: 'اول، کمی تمرین', en: 'Practise first' },
  'football.practice.card.body': {
    fa: 'چهار تمرین کوتاه و یک بازی. جایزه‌اش یک بار است.',
    en: 'Four short drills and a match. The reward comes once.',
  },
  'football.practice.card.again': { fa: 'تمرین دوباره', en: 'Practise again' },
  'football.practice.offer.title': { fa: 'اولین بازی شماست؟', en: 'Your first match?' },
  'football.practice.offer.body': {
    fa: 'یک تمرین کوتاه یادتان می‌دهد چطور بزنید. حریف‌ها منتظر می‌مانند.',
    en: 'A short practice shows you how to shoot. The opponents can wait.',
  },
  'football.practice.offer.yes': { fa: 'اول تمرین', en: 'Practise first' },
  'football.practice.offer.no': { fa: 'می‌روم سر بازی', en: 'Straight to the match' },

  'football.lobby.rank.line': { fa: 'رتبهٔ {rank} با {n} برد در این هفته', en: '#{rank} this week, with {n|win|wins}' },
  'football.lobby.rank.none': { fa: 'این هفته هنوز رتبه‌ای برای نمایش نیست', en: 'No rank to show yet this week' },
  'football.lobby.promo.title': { fa: 'تیم خودتان را بسازید', en: 'Make the team yours' },
  'football.lobby.promo.sub': { fa: 'باشگاه، توپ و ورزشگاه تازه', en: 'A new club, ball and stadium' },
} satisfies Words<'football'>
