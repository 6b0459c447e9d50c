import { GEM_TO_COIN } from '#/core/rules/gemToCoin'
import { type GiftDef, giftsOfTier } from '#/core/rules/giftTiers'

/** All gifts, in the order in which they are shown. */
export const GIFTS: readonly GiftDef[] = [
  ...giftsOfTier(1, [
    ['tea', 'چای', 'Tea'],
    ['rose', 'گل رز', 'Rose'],
    ['lolli', 'آب‌نبات چوبی', 'Lollipop'],
    ['balloon', 'بادکنک', 'Balloon'],
    ['donut', 'دونات', 'Donut'],
    ['icecream', 'بستنی', 'Ice cream'],
    ['sunflower', 'آفتابگردان', 'Sunflower'],
    ['letter', 'نامه', 'Letter'],
    ['bear-mini', 'خرس کوچولو', 'Little bear'],
    ['chocolate', 'شکلات', 'Chocolate'],
    ['coffee', 'قهوه', 'Coffee'],
    ['tulip', 'لاله', 'Tulip'],
    ['pashmak', 'پشمک', 'Pashmak'],
    ['pomegranate', 'انار', 'Pomegranate'],
    ['watermelon', 'هندوانه', 'Watermelon'],
    ['duck', 'اردک پلاستیکی', 'Rubber duck'],
    ['clover', 'شبدر چهاربرگ', 'Four-leaf clover'],
    ['paperplane', 'هواپیمای کاغذی', 'Paper plane'],
    ['candle', 'شمع', 'Candle'],
    ['cookie', 'کلوچه', 'Cookie'],
  ]),
  ...giftsOfTier(2, [
    ['bouquet', 'دسته‌گل', 'Bouquet'],
    ['cake', 'کیک', 'Cake'],
    ['perfume', 'عطر', 'Perfume'],
    ['bear', 'خرس عروسکی', 'Teddy bear'],
    ['mug', 'ماگ', 'Mug'],
    ['sneaker', 'کتانی', 'Sneakers'],
    ['headphones', 'هدفون', 'Headphones'],
    ['pizza', 'پیتزا', 'Pizza'],
    ['polaroid', 'عکس فوری', 'Polaroid'],
    ['plant', 'گلدان کوچولو', 'Little plant'],
    ['goldfish', 'ماهی قرمز', 'Goldfish'],
    ['gamepad', 'دستهٔ بازی', 'Gamepad'],
    ['skateboard', 'اسکیت‌برد', 'Skateboard'],
    ['sunglasses', 'عینک آفتابی', 'Sunglasses'],
    ['puppy', 'توله‌سگ', 'Puppy'],
    ['lipstick', 'رژ لب', 'Lipstick'],
    ['microphone', 'میکروفون', 'Microphone'],
    ['football', 'توپ فوتبال', 'Football'],
    ['snowglobe', 'گوی برفی', 'Snow globe'],
  ]),
  ...giftsOfTier(3, [
    ['guitar', 'گیتار', 'Guitar'],
    ['kitten', 'بچه‌گربه', 'Kitten'],
    ['vespa', 'اسکوتر', 'Scooter'],
    ['sharbat', 'شربت', 'Sharbat'],
    ['hafez', 'دیوان حافظ', 'Book of Hafez'],
    ['samovar', 'سماور', 'Samovar'],
    ['carpet', 'قالی ایرانی', 'Persian rug'],
    ['lantern', 'فانوس', 'Lantern'],
    ['saffron', 'زعفران', 'Saffron'],
    ['drone', 'پهپاد', 'Drone'],
    ['handbag', 'کیف دستی', 'Handbag'],
    ['bicycle', 'دوچرخه', 'Bicycle'],
    ['gramophone', 'گرامافون', 'Gramophone'],
    ['tent', 'چادر سفری', 'Tent'],
    ['parrot', 'طوطی', 'Parrot'],
    ['tar', 'تار', 'Tar'],
    ['bonsai', 'بونسای', 'Bonsai'],
    ['moonlamp', 'چراغ ماه', 'Moon lamp'],
    ['firuzeh', 'گلدان فیروزه', 'Turquoise vase'],
    ['globe', 'کرهٔ زمین', 'Globe'],
  ]),
  ...giftsOfTier(4, [
    ['ring', 'انگشتر', 'Ring'],
    ['watch', 'ساعت طلا', 'Gold watch'],
    ['sportscar', 'ماشین اسپرت', 'Sports car'],
    ['piano', 'پیانو', 'Piano'],
    ['yacht', 'قایق تفریحی', 'Yacht'],
    ['helicopter', 'هلیکوپتر', 'Helicopter'],
    ['necklace', 'گردنبند', 'Necklace'],
    ['hourglass', 'ساعت شنی', 'Hourglass'],
    ['telescope', 'تلسکوپ', 'Telescope'],
    ['musicbox', 'جعبهٔ موسیقی', 'Music box'],
    ['superbike', 'موتور مسابقه', 'Superbike'],
    ['jet', 'جت شخصی', 'Private jet'],
    ['villa', 'ویلا', 'Villa'],
    ['classiccar', 'ماشین کلاسیک', 'Classic car'],
    ['pearl', 'مروارید', 'Pearl'],
    ['horse', 'اسب عربی', 'Arabian horse'],
    ['chandelier', 'لوستر', 'Chandelier'],
    ['harp', 'چنگ', 'Harp'],
    ['jewelegg', 'تخم‌مرغ جواهرنشان', 'Jewelled egg'],
    ['swan', 'قوی بلورین', 'Crystal swan'],
  ]),
  ...giftsOfTier(5, [
    ['crown', 'تاج', 'Crown'],
    ['castle', 'قلعه', 'Castle'],
    ['persepolis', 'تخت جمشید', 'Persepolis'],
    ['simorgh', 'سیمرغ', 'Simorgh'],
    ['vorla', 'سیارهٔ کیورا', 'Kivora'],
    ['rocket', 'موشک فضایی', 'Rocket'],
    ['dragon', 'اژدها', 'Dragon'],
    ['airballoon', 'بالن', 'Hot-air balloon'],
    ['unicorn', 'تک‌شاخ', 'Unicorn'],
    ['galaxy', 'کهکشان در شیشه', 'Galaxy in a jar'],
    ['pegasus', 'اسب بالدار', 'Pegasus'],
    ['flyingcarpet', 'قالیچهٔ پرنده', 'Flying carpet'],
    ['ufo', 'بشقاب‌پرنده', 'UFO'],
    ['whale', 'نهنگ ستاره‌ها', 'Star whale'],
    ['moon', 'ماه', 'Moon'],
    ['griffin', 'شیردال', 'Griffin'],
    ['magiclamp', 'چراغ جادو', 'Magic lamp'],
    ['cheetah', 'یوزپلنگ ایرانی', 'Asiatic cheetah'],
    ['glassrose', 'گل رز افسون‌شده', 'Enchanted rose'],
    ['island', 'جزیرهٔ شناور', 'Floating island'],
  ]),
]

const byId = new Map(GIFTS.map((gift) => [gift.id, gift]))

export const giftById = (id: string | null | undefined): GiftDef | undefined => byId.get(id ?? '')

export const hasGiftArt = (id: string): boolean => byId.has(id)
export const giftArtUrl = (id: string): string | undefined => (hasGiftArt(id) ? `/gifts/${id}.webp` : undefined)

/** The value of a gift in coins. `rate`: coins per gem. */
export const giftPrice = ({ price, currency }: GiftDef, rate = GEM_TO_COIN): number => (currency === 'gem' ? price * rate : price)

const MELT_RATE = 0.3
/** The coins that the recipient of a gift gets. */
export const meltValue = (gift: GiftDef): number => Math.round(giftPrice(gift) * MELT_RATE)

interface Given {
  gift: string
}
export const giftsWorth = (records: readonly Given[]): number =>
  records.reduce((sum, { gift }) => {
    const known = giftById(gift)
    return sum + (known ? giftPrice(known) : 0)
  }, 0)
export const giftKindCount = (records: readonly Given[]): number => new Set(records.map(({ gift }) => gift)).size

/** Suggested gifts by the recipient's gender. */
type For = 'w' | 'm' | 'any'
export const BIRTHDAY_GIFTS: readonly string[] = ['cake', 'balloon', 'bouquet', 'chocolate', 'donut']
export const GIFT_SUGGESTIONS: Readonly<Record<For, readonly string[]>> = {
  w: ['rose', 'bear', 'bouquet', 'chocolate', 'perfume', 'kitten', 'necklace', 'ring'],
  m: ['tea', 'headphones', 'sneaker', 'mug', 'guitar', 'drone', 'watch', 'sportscar'],
  any: ['rose', 'tea', 'chocolate', 'bear', 'headphones', 'cake', 'guitar', 'watch'],
}
export const CARD_GIFT_HINTS: Readonly<Record<For, readonly string[]>> = {
  w: ['bouquet', 'bear', 'perfume', 'necklace', 'kitten'],
  m: ['headphones', 'sneaker', 'guitar', 'watch', 'sportscar'],
  any: ['bouquet', 'headphones', 'bear', 'guitar', 'polaroid'],
}
export const giftsFor = (gifts: Readonly<Record<For, readonly string[]>>, gender?: string | null): readonly string[] =>
  gifts[gender === 'w' || gender === 'm' ? gender : 'any']
