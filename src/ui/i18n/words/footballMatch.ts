import { BACK, YOU, YOU_LOST, YOU_WON } from '../phrases'
import type { Words } from '../words'

/** A football match, from its first turn to what came of it. */
export const footballMatch = {
  'football.match.you': YOU,
  'football.match.turn.yours': { fa: 'نوبت شماست', en: 'Your turn' },
  'football.match.turn.theirs': { fa: 'نوبت {name}', en: '{name}’s turn' },
  'football.match.turn.chip': { fa: '{n} ثانیه', en: '{n} s' },
  'football.match.goal': { fa: 'گل!', en: 'Goal!' },
  'football.match.remaining': { fa: 'زمان بازی', en: 'Match clock' },
  'football.hint.drag': { fa: 'یکی از مهره‌هایتان را عقب بکشید و رها کنید', en: 'Pull one of your discs back and let go' },
  'football.match.timeout.you': { fa: 'وقتتان تمام شد', en: 'Your time ran out' },
  'football.match.timeout.them': { fa: 'وقت {name} تمام شد', en: '{name} ran out of time' },
  'football.match.slow': { fa: 'اتصال کند است', en: 'Slow connection' },
  'football.error.stale': { fa: 'ضربه ثبت نشد؛ زمین به‌روز شد', en: 'That shot didn’t count. The pitch is up to date again.' },
  'football.goal.coins': { fa: '‎+{n} سکه', en: '+{n|coin|coins}' },

  'football.match.react': { fa: 'واکنش', en: 'React' },
  'football.match.faces.hide': { fa: 'بستن شکلک‌ها', en: 'Hide the faces' },
  'football.match.crowd.empty': { fa: 'چیزی به هم بگویید', en: 'Say something' },
  'football.match.spectators': { fa: 'تماشاگران', en: 'Spectators' },
  'football.match.online': { fa: '{n} آنلاین', en: '{n} online' },

  'football.match.leave': { fa: 'ترک بازی', en: 'Leave the game' },
  'football.match.leave.title': { fa: 'از بازی می‌روید؟', en: 'Leave this game?' },
  'football.match.leave.body': {
    fa: 'اگر حالا بروید، این بازی را می‌بازید و حریف برنده می‌شود.',
    en: 'If you go now, you lose this game and your opponent wins.',
  },
  'football.match.leave.confirm': { fa: 'می‌روم', en: 'Leave' },
  'football.match.leave.stay': { fa: 'می‌مانم', en: 'Keep playing' },
  'football.match.report': { fa: 'گزارش حریف', en: 'Report your opponent' },
  'football.match.settings': { fa: 'تنظیمات بازی', en: 'Game settings' },
  'football.match.kitChange.note': {
    fa: 'باشگاه، مهره و زمین تازه از بازی بعد دیده می‌شوند.',
    en: 'A new club, disc or stadium shows from your next game.',
  },
  'football.settings.layout': { fa: 'جهت زمین', en: 'Pitch' },
  'football.settings.layout.auto': { fa: 'خودکار', en: 'Auto' },
  'football.settings.layout.portrait': { fa: 'ایستاده', en: 'Upright' },
  'football.settings.layout.landscape': { fa: 'خوابیده', en: 'Sideways' },
  'football.settings.sound': { fa: 'صدا', en: 'Sound' },
  'football.settings.haptics': { fa: 'لرزش', en: 'Vibration' },
  'football.settings.crowd': { fa: 'صدای هواداران', en: 'Crowd' },
  'football.settings.reactions': { fa: 'واکنش‌های دیگران', en: 'Other people’s reactions' },

  'football.match.end': { fa: 'پایان بازی', en: 'Full time' },
  'football.end.void': { fa: 'بازی لغو شد', en: 'Game called off' },
  'football.end.title.win': YOU_WON,
  'football.end.title.lose': YOU_LOST,
  'football.end.title.draw': { fa: 'مساوی', en: 'A draw' },
  'football.end.sub.void': { fa: 'این بازی به حساب نیامد.', en: 'This game doesn’t count.' },
  'football.end.sub.win': { fa: 'امروز زمین مال شما بود.', en: 'The pitch was yours today.' },
  'football.end.sub.lose': { fa: 'بازی بعد جبرانش کنید.', en: 'Take the next one.' },
  'football.end.sub.draw': { fa: 'هیچ‌کدام کوتاه نیامدید.', en: 'Neither of you gave way.' },
  'football.end.walkout.you': {
    fa: 'سه نوبت پشت سر هم ضربه نزدید و بازی به حریف رسید.',
    en: 'You let three turns go by, so the game went to your opponent.',
  },
  'football.end.forfeit.you': { fa: 'بازی را ترک کردید و حریف برنده شد.', en: 'You left, so your opponent wins.' },
  'football.end.forfeit.them': { fa: '{name} بازی را ترک کرد.', en: '{name} left the game.' },
  'football.end.rewards': { fa: 'جایزهٔ این بازی', en: 'What you earned' },
  'football.end.forGoals': { fa: 'برای {n} گل', en: 'for {n|goal|goals}' },
  'football.end.forPlay': { fa: 'برای بازی', en: 'for playing' },
  'football.end.nopay': {
    fa: 'سکه‌های فوتبال امروزتان پر شده است؛ این نتیجه در رتبه‌بندی حساب می‌شود.',
    en: 'You’ve earned all of today’s football coins. The result still counts for the leaderboard.',
  },
  'football.end.stats': { fa: 'آمار بازی', en: 'Match stats' },
  'football.end.goals': { fa: 'گل', en: 'Goals' },
  'football.end.shots': { fa: 'ضربه', en: 'Shots' },
  'football.end.misses': { fa: 'نوبت سوخته', en: 'Missed turns' },
  'football.end.back': BACK,

  // Texts that no screen shows at present.
  'football.end.another': { fa: 'بازی دوباره', en: 'Play again' },
  'football.end.rematch': { fa: 'دعوت {name} به یک بازی دیگر', en: 'Rematch with {name}' },
} satisfies Words<'football'>
