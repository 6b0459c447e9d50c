/* Phrases that several areas share because they mean the same thing. An area where the meaning differs needs its own text. */

export const TRY_AGAIN = { fa: 'تلاش دوباره', en: 'Try again' }
/**
 * dictionaries.test.ts rejects the longer spelling of the Persian word with a half-space.
 */
export const LOOK_AGAIN = { fa: 'جستجوی دوباره', en: 'Look again' }
export const CANCEL = { fa: 'انصراف', en: 'Cancel' }
export const CLOSE = { fa: 'بستن', en: 'Close' }
export const BACK = { fa: 'بازگشت', en: 'Back' }
export const LATER = { fa: 'بعداً', en: 'Later' }
export const CONTINUE = { fa: 'ادامه', en: 'Continue' }
export const DONE = { fa: 'تمام', en: 'Done' }
/**
 * Persian has the same word here as in `EVERYONE`, so a mix-up of the two shows only in English.
 */
export const ALL = { fa: 'همه', en: 'All' }
export const SEE_ALL = { fa: 'دیدن همه', en: 'See all' }
export const MORE = { fa: 'بیشتر', en: 'More' }
export const EDIT = { fa: 'ویرایش', en: 'Edit' }
export const DELETE = { fa: 'حذف', en: 'Delete' }
export const REPLY = { fa: 'پاسخ', en: 'Reply' }
export const SEND = { fa: 'ارسال', en: 'Send' }
export const SENDING = { fa: 'در حال ارسال…', en: 'Sending…' }
export const SEND_AGAIN = { fa: 'ارسال دوباره', en: 'Send again' }
export const NOT_SENT = { fa: 'ارسال نشد', en: 'Not sent' }
/**
 * For an unknown outcome: unlike `NOT_SENT`, it doesn't claim that the message failed, so sending
 * again may produce a second one.
 */
export const MAY_BE_SENT = { fa: 'شاید رسیده', en: 'May be sent' }
export const COPIED = { fa: 'کپی شد', en: 'Copied' }
/**
 * English has the same word in `AGREE`, but Persian doesn't, so the two can't be merged.
 */
export const ACCEPT = { fa: 'پذیرفتن', en: 'Accept' }
export const BLOCK = { fa: 'مسدود کردن', en: 'Block' }
export const VIEW_PROFILE = { fa: 'دیدن پروفایل', en: 'View profile' }
/**
 * Promises that a second attempt costs nothing more. It fits only where a repeated payment is
 * recognised as the same one.
 */
export const UNSURE_PAID = {
  fa: 'شاید دفعهٔ قبل انجام شده باشد. دوباره بزنید؛ فقط یک بار پول می‌دهید.',
  en: 'Last time it may have gone through. Try again: you only pay once.',
}
export const CALLED_OFF = { fa: 'بازی لغو شد', en: 'Game called off' }
/**
 * English texts need the curly apostrophe; dictionaries.test.ts reports a straight one.
 */
export const DOESNT_COUNT = { fa: 'این بازی به حساب نیامد.', en: 'This game doesn’t count.' }
/**
 * The limit of ten is written out as a word in both languages and isn't a placeholder. If it
 * changes, this text and `GAMES_THAT_COUNT` both have to be edited, in Persian and in English.
 */
export const NO_COINS_PAID = {
  fa: 'این بازی سکه‌ای نداشت. بازی باید شروع شده باشد، و سکهٔ بازی‌ها در هر روز سقف دارد. با یک نفر هم فقط ده بازی اول هر روز سکه دارد.',
  en: 'No coins this time. A game pays only if it has begun, and there’s a daily limit. With the same person, only the first ten a day pay.',
}
export const GAMES_THAT_COUNT = {
  fa: 'بازی‌ای که پیش از اولین حرکت رها شود حساب نمی‌شود. با یک نفر هم فقط ده بازی اول هر روز حساب می‌شود.',
  en: 'Games given up before the first move don’t count. With the same person, only the first ten a day do.',
}
export const GOES_ON_WITHOUT = { fa: 'اتصال قطع است، ولی بازی ادامه دارد', en: 'No connection, but the game goes on' }
/**
 * Says that the board is already up to date, so it belongs after the refresh and not before it.
 */
export const MOVE_STALE = { fa: 'حرکت ثبت نشد؛ صفحه به‌روز شد', en: 'That move didn’t count. The board is up to date again.' }
export const BIRTHDAY_SEEN = {
  fa: 'دیگران سنتان را می‌بینند و دوستانتان از روز تولدتان باخبر می‌شوند، مگر پنهانشان کنید.',
  en: 'Others see your age, and friends are told about your birthday, unless you hide them.',
}
/**
 * Needs `name`. A missing value would leave the braces visible in the text. The direction marks
 * around a Latin name come from `translate`, so they aren't written here.
 */
export const BIRTHDAY_ABOUT_NOW = { fa: 'تولد {name} همین روزهاست', en: '{name}’s birthday is about now' }
export const NOBODY_BY_NAME = { fa: 'کسی با این نام پیدا نشد', en: 'Nobody found by that name' }
export const YOU = { fa: 'شما', en: 'You' }
export const PLAY_AGAIN = { fa: 'بازی دوباره', en: 'Play again' }
export const YOU_WON = { fa: 'بردید', en: 'You won' }
export const THEY_WON = { fa: '{name} برد', en: '{name} won' }
export const YOU_LOST = { fa: 'باختید', en: 'You lost' }

/**
 * `{n|one|many}` writes the number and then the fitting word: 1 gives “1 coin”, 5 gives “5 coins”.
 * Persian keeps the noun unchanged after a number, so a plain `{n}` is enough there. The
 * dictionary test sees `{n` on both sides and takes the placeholders as equal.
 */
export const COINS = { fa: '{n} سکه', en: '{n|coin|coins}' }
/**
 * The Persian word means diamond, but the English texts say gems throughout; the dictionary test
 * rejects “diamonds”.
 */
export const GEMS = { fa: '{n} الماس', en: '{n|gem|gems}' }
/**
 * The choice covers only the noun, and the rest of the phrase follows it: 1 gives “1 day of Gold”,
 * 7 gives “7 days of Gold”.
 */
export const GOLD_DAYS = { fa: '{n} روز طلایی', en: '{n|day|days} of Gold' }
export const LEVEL = { fa: 'سطح {n}', en: 'Level {n}' }
/**
 * For a counted number of posts. The heading without a number is `POSTS_TITLE`.
 */
export const POSTS = { fa: '{n} پست', en: '{n|post|posts}' }
export const PHOTO_N = { fa: 'عکس {n}', en: 'Photo {n}' }

export const AGE = { fa: 'سن', en: 'Age' }
export const AGREE = { fa: 'قبول', en: 'Accept' }
export const ARCHIVE = { fa: 'بایگانی', en: 'Archive' }
export const AUTO = { fa: 'خودکار', en: 'Auto' }
export const BAZAAR = { fa: 'بازار', en: 'Bazaar' }
export const CAMERA = { fa: 'دوربین', en: 'Camera' }
export const CITY = { fa: 'شهر', en: 'City' }
export const CLEAR = { fa: 'پاک کردن', en: 'Clear' }
export const CLOSE_THE_TABLE = { fa: 'بستن میز', en: 'Close the table' }
/**
 * `{n?one|many}` writes only the word, for places that show the number separately: 1 gives “coin”,
 * 2 gives “coins”. Callers still have to pass `n`, although the Persian text doesn't use it. The
 * dictionary test leaves this form out when it compares placeholders, so the two sides may differ
 * here.
 */
export const COIN_UNIT = { fa: 'سکه', en: '{n?coin|coins}' }
export const COMMENTS = { fa: 'نظرها', en: 'Comments' }
/**
 * The dictionary test insists on this Persian word and rejects two others for the same thing.
 */
export const COMPUTER = { fa: 'کامپیوتر', en: 'Computer' }
export const COPY_LINK = { fa: 'کپی لینک', en: 'Copy link' }
export const DAYS = { fa: '{n} روز', en: '{n|day|days}' }
export const DRAW = { fa: 'مساوی', en: 'Draw' }
export const ENTER_A_CODE = { fa: 'ورود با کد', en: 'Enter a code' }
export const EVERYONE = { fa: 'همه', en: 'Everyone' }
/**
 * Keeps its capital inside sentences too: the dictionary test reports “explore” in lower case.
 */
export const EXPLORE = { fa: 'کاوش', en: 'Explore' }
export const GALLERY = { fa: 'گالری', en: 'Gallery' }
export const GAMES = { fa: 'بازی‌ها', en: 'Games' }
/**
 * Singular in Persian where `GAMES` is plural, though both read the same in English.
 */
export const GAMES_KIND = { fa: 'بازی', en: 'Games' }
export const GAME_SETTINGS = { fa: 'تنظیمات بازی', en: 'Game settings' }
export const GEM_UNIT = { fa: 'الماس', en: '{n?gem|gems}' }
export const GENDER = { fa: 'جنسیت', en: 'Gender' }
export const GOLD = { fa: 'طلایی', en: 'Gold' }
export const HOURS = { fa: '{n} ساعت', en: '{n|hour|hours}' }
export const INSTAGRAM = { fa: 'اینستاگرام', en: 'Instagram' }
export const INSULTS_OR_HARASSMENT = { fa: 'توهین یا آزار', en: 'Insults or harassment' }
export const INTERESTS = { fa: 'علاقه‌ها', en: 'Interests' }
export const IN_REVIEW = { fa: 'در حال بررسی', en: 'In review' }
/**
 * The placeholder is `p` here and not `n`; a value passed under the wrong name would leave `{p}`
 * in the text.
 */
export const IN_TUNE = { fa: '{p} هم‌سلیقه', en: '{p} in tune' }
export const KIVORA = { fa: 'کیورا', en: 'Kivora' }
export const LEADERBOARD = { fa: 'رتبه‌بندی', en: 'Leaderboard' }
export const LEAVE_GAME = { fa: 'ترک بازی', en: 'Leave the game' }
export const LIKE = { fa: 'لایک', en: 'Like' }
/**
 * Differs from `LIKE` only in English, where the plural needs its own form.
 */
export const LIKES = { fa: 'لایک', en: 'Likes' }
export const LOCATION = { fa: 'موقعیت مکانی', en: 'Location' }
export const LUDO = { fa: 'منچ', en: 'Ludo' }
/**
 * The short form “min” is the same for 1 and 5, so English needs no choice of words, unlike
 * `HOURS`.
 */
export const MINUTES = { fa: '{n} دقیقه', en: '{n} min' }
export const MINUTES_AGO = { fa: '{n} دقیقه پیش', en: '{n} min ago' }
export const NAME = { fa: 'نام', en: 'Name' }
export const NEW = { fa: 'تازه', en: 'New' }
export const NEXT = { fa: 'بعدی', en: 'Next' }
export const NOTIFICATIONS = { fa: 'اعلان‌ها', en: 'Notifications' }
/**
 * With a number, while `GAMES` is the bare plural.
 */
export const N_GAMES = { fa: '{n} بازی', en: '{n|game|games}' }
export const OFF = { fa: 'خاموش', en: 'Off' }
export const OFFLINE = { fa: 'آفلاین', en: 'Offline' }
export const ONLINE = { fa: 'آنلاین', en: 'Online' }
export const OPEN = { fa: 'باز کردن', en: 'Open' }
/**
 * Reads like `PEOPLE` in English, but Persian uses a different word.
 */
export const OTHER_PEOPLE = { fa: 'آدم‌ها', en: 'People' }
export const OWNED = { fa: 'مال شماست', en: 'Owned' }
export const PAUSE = { fa: 'مکث', en: 'Pause' }
export const PEOPLE = { fa: 'افراد', en: 'People' }
export const PHOTO_VERIFICATION = { fa: 'تأیید عکس', en: 'Photo verification' }
export const PLAY = { fa: 'بازی', en: 'Play' }
export const PLAY_A_FRIEND = { fa: 'بازی با دوست', en: 'Play a friend' }
/**
 * Playing a sound and playing a game are one word in English and two in Persian. With `PLAY`
 * instead, a Persian sound button would say “game”.
 */
export const PLAY_SOUND = { fa: 'پخش', en: 'Play' }
export const PLAY_THE_COMPUTER = { fa: 'بازی با کامپیوتر', en: 'Play the computer' }
export const POLL = { fa: 'نظرسنجی', en: 'Poll' }
/**
 * The Persian plural ending is joined by a half-space; the dictionary test reports an ordinary
 * space before it.
 */
export const POSTS_TITLE = { fa: 'پست‌ها', en: 'Posts' }
export const PRIZES_TO_RANK = { fa: 'جایزه تا رتبهٔ {n}', en: 'Prizes down to rank {n}' }
export const REACT = { fa: 'واکنش', en: 'React' }
export const REWARD_WAITS = { fa: 'جایزه هنوز نرسیده', en: 'Reward not here yet' }
export const SECONDS = { fa: '{n} ثانیه', en: '{n} s' }
export const SEE_GOLD = { fa: 'طلایی را ببینید', en: 'See Gold' }
export const SETTINGS = { fa: 'تنظیمات', en: 'Settings' }
export const SOON = { fa: 'به‌زودی', en: 'Soon' }
export const SOUND = { fa: 'صدا', en: 'Sound' }
export const START = { fa: 'شروع', en: 'Start' }
export const TABLE_CODE = { fa: 'کد میز', en: 'Table code' }
export const TELEGRAM = { fa: 'تلگرام', en: 'Telegram' }
/**
 * Needs `name`; for the user's own turn there is `YOUR_TURN`, which takes no value.
 */
export const THEIR_TURN = { fa: 'نوبت {name}', en: '{name}’s turn' }
export const THE_TABLE_IS_FULL = { fa: 'این میز پر شده است', en: 'The table is full' }
export const TODAY = { fa: 'امروز', en: 'Today' }
export const UNKNOWN = { fa: 'نامعلوم', en: 'Unknown' }
export const VIBRATION = { fa: 'لرزش', en: 'Vibration' }
export const VIEWS = { fa: 'بازدید', en: 'Views' }
export const WATCH = { fa: 'تماشا', en: 'Watch' }
export const WHATSAPP = { fa: 'واتساپ', en: 'WhatsApp' }
export const YOUR_PRIZE = { fa: 'جایزهٔ شما', en: 'Your prize' }
export const YOUR_TURN = { fa: 'نوبت شما', en: 'Your turn' }
