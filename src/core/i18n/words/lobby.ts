import { CLOSE_THE_TABLE, ENTER_A_CODE, LOOK_AGAIN, PLAY_AGAIN, TABLE_CODE, THE_TABLE_IS_FULL } from '../phrases'
import type { Words } from '../words'

/** Finding an opponent, for all games. */
export const lobby = {
  'lobby.offline': { fa: 'برای بازی آنلاین، حساب و اینترنت لازم است', en: 'To play online, you need an account and a connection' },

  'lobby.search.title': { fa: 'دنبال حریف می‌گردیم', en: 'Looking for an opponent' },
  'lobby.search.cutOff': { fa: 'الان جستجو ممکن نیست؛ دوباره تلاش می‌کنیم', en: 'We can’t search right now. We’ll keep trying.' },
  'lobby.search.fold': { fa: 'کوچک کردن', en: 'Minimise' },
  'lobby.search.ended': { fa: 'دیگر دنبال حریف نمی‌گردیم', en: 'We’ve stopped looking for an opponent' },
  'lobby.search.stop': { fa: 'لغو جستجو', en: 'Stop looking' },
  'lobby.search.none': { fa: 'الان حریفی پیدا نشد', en: 'No opponent found' },
  'lobby.search.none.hint': { fa: 'کمی بعد دوباره بگردید، یا دوستی را صدا کنید.', en: 'Look again in a while, or call a friend.' },
  'lobby.search.retry': LOOK_AGAIN,
  'lobby.cup.refused': {
    fa: 'الان نمی‌توانید در این جام بازی کنید؛ یک بازی معمولی را امتحان کنید',
    en: 'You can’t play in this cup now. Try a normal game.',
  },

  'lobby.table.title': { fa: 'میز شما', en: 'Your table' },
  'lobby.table.code': TABLE_CODE,
  'lobby.table.host': { fa: 'مهمانِ {name}', en: 'Guest of {name}' },
  'lobby.table.until': { fa: 'تا {time} دیگر باز است', en: 'Open for another {time}' },
  'lobby.table.gift': { fa: 'هدیهٔ دوست تازه', en: 'for a new friend' },
  'lobby.table.waiting.all': {
    fa: 'یک دقیقه بعد از آمدن آخرین دوست، کامپیوتر جاهای خالی را پر می‌کند. برای دو نفر، منچ دو نفره هست.',
    en: 'A minute after the last friend joins, the computer fills the free seats. For two, there’s Ludo Duel.',
  },
  'lobby.table.waiting': { fa: 'حریف که بنشیند، بازی شروع می‌شود.', en: 'The game starts when your opponent sits down.' },
  'lobby.table.copy': { fa: 'کپی لینک دعوت', en: 'Copy the invitation' },
  'lobby.table.stay': { fa: 'منتظر می‌مانم', en: 'Keep it open' },
  'lobby.table.leave': CLOSE_THE_TABLE,
  'lobby.table.pill': { fa: 'میز {code}', en: 'Table {code}' },
  'lobby.table.failed': { fa: 'میز باز نشد؛ دوباره امتحان کنید', en: 'The table didn’t open. Try again.' },
  'lobby.table.left': { fa: 'دیگر سر این میز نیستید', en: 'You’re no longer at this table' },
  'lobby.table.note': {
    fa: 'جایزهٔ دعوت وقتی می‌رسد که دوست تازه شرط‌های دعوت را کامل کند.',
    en: 'Your invitation reward comes once your new friend has met its conditions.',
  },
  'lobby.invite.text': {
    fa: 'بیا در کیورا با من {game} بازی کن! کد میز: {code}',
    en: 'Play {game} with me on Kivora! Table code: {code}',
  },

  'lobby.code.title': ENTER_A_CODE,
  'lobby.code.hint': { fa: 'کد شش‌رقمی میز', en: 'Six-digit table code' },
  'lobby.code.go': { fa: 'نشستن سر میز', en: 'Join the table' },
  'lobby.code.bad': { fa: 'میزی از این بازی با این کد نیست', en: 'No table of this game has that code' },
  'lobby.code.full': THE_TABLE_IS_FULL,
  'lobby.code.gone': { fa: 'این میز دیگر باز نیست', en: 'The table is no longer open' },

  'lobby.begun.title': { fa: 'بازی شما با {name}', en: 'Your game with {name}' },
  'lobby.begun.body': { fa: '{game} شروع شده است.', en: 'Your game of {game} has begun.' },
  'lobby.begun.go': { fa: 'رفتن به بازی', en: 'Go to the game' },
  'lobby.begun.stay': { fa: 'الان نه', en: 'Not now' },

  'lobby.again': PLAY_AGAIN,
  'lobby.again.asks': { fa: '{name} یک بازی دیگر می‌خواهد', en: '{name} wants another game' },
  'lobby.again.waiting': { fa: 'در انتظار…', en: 'Waiting…' },
  'lobby.again.uncalled': {
    fa: 'بقیه خبر نمی‌شوند. میزتان کمی بعد برای همه باز می‌شود.',
    en: 'The others aren’t told. Your table opens to everyone in a moment.',
  },
  'lobby.again.uninvited': {
    fa: 'فعلاً نمی‌توانید {name} را دوباره دعوت کنید. اگر هنوز اینجا باشد، خبردار می‌شود.',
    en: 'You can’t invite {name} again yet. They’ll hear from you if they’re still here.',
  },
  'lobby.again.fresh': { fa: 'حریف تازه', en: 'New opponent' },
  'lobby.again.unanswered': {
    fa: '{name} نیامد. شاید بعداً دعوت شما را جواب بدهد.',
    en: '{name} didn’t join. They may still answer your invitation.',
  },
  'lobby.again.gone': { fa: '{name} نیامد', en: '{name} didn’t join' },
  'lobby.again.failed': { fa: 'نشد؛ دوباره امتحان کنید', en: 'That didn’t work. Try again.' },
} satisfies Words<'lobby'>
