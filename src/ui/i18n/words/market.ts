/*
 * Describes items for the Ludo table and labels their state: in use, owned, or still to be bought.
 * In `market.buy.coin`, `n` is the price: 1 gives "1 coin" in English, 50 gives "50 coins".
 */
import type { Words } from '../words'

export const market = {
  'market.hint.ludo.dice': { fa: 'تاس شما سر همهٔ میزهای منچ.', en: 'Your die at every Ludo table.' },
  'market.hint.ludo.pawns': { fa: 'مهره‌هایی که سر هر میز می‌بینید.', en: 'Your pieces at every Ludo table.' },
  'market.hint.ludo.boards': { fa: 'صفحه‌ای که روی آن بازی می‌کنید.', en: 'The board you play on.' },
  'market.equipped': { fa: 'در بازی شماست', en: 'In use' },
  'market.have': { fa: 'مال شماست', en: 'Owned' },
  'market.use': { fa: 'با این بازی می‌کنم', en: 'Use' },
  'market.buy.coin': { fa: 'خرید و استفاده · {n} سکه', en: 'Buy and use · {n|coin|coins}' },
} satisfies Words<'market'>
