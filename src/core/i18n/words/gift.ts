/*
 * Covers the wording of gifts from both sides: choosing and sending one, receiving it, thanking
 * the sender and turning it into coins. Sending ends in one of several outcomes, and the texts
 * differ mainly in what they say about the money. Wishlist entries link the two sides, since the
 * owner picks gifts there and a sender sees them first. Newly arrived gifts have their own group,
 * with a scratch hint, a next step and a way to see them all. Labels used elsewhere too are
 * imported, so their wording is changed in the shared phrases.
 */
import { DONE, OPEN, SEE_ALL, UNSURE_PAID } from '../phrases'
import type { Words } from '../words'

/**
 * Choose the outcome text by what is known about the charge. The failed text states that nothing
 * was taken, so it fits a confirmed failure, while an unknown result belongs to unsure. The
 * wishlist limit of three is written into wishes.explain in both languages, but count and save
 * take theirs from {b}: a = 2 and b = 3 give “Save (2 of 3)”. Raising the limit therefore means
 * editing the explanation as well. A single new gift uses new.one, which has no number; four use
 * new.many and read “4 new gifts”. Converting to coins is described as permanent, so melt.sure
 * belongs before the action.
 */
export const gift = {
  'gift.title': { fa: 'هدیه برای {name}', en: 'Send a gift to {name}' },
  'gift.pick': { fa: 'یک هدیه انتخاب کنید', en: 'Choose a gift' },
  'gift.chosen': { fa: '{gift} برای {name}', en: '{gift} for {name}' },
  'gift.sendThis': { fa: 'ارسال {gift}', en: 'Send the {gift}' },
  'gift.topup': { fa: 'افزایش موجودی', en: 'Top up balance' },
  'gift.sent': { fa: '{gift} برای {name} فرستاده شد', en: '{gift} sent to {name}' },
  'gift.sent.once': { fa: 'فقط پول یکی را دادید', en: 'You paid for one' },
  'gift.offline': {
    fa: 'برای فرستادن هدیه اینترنت لازم است',
    en: 'Sending a gift needs an internet connection',
  },
  'gift.unsure': UNSURE_PAID,
  'gift.limited': { fa: 'همه نمی‌توانند به این شخص هدیه بدهند', en: 'This person limits who can send them gifts' },
  'gift.failed': { fa: 'هدیه فرستاده نشد و چیزی هم کم نشد', en: 'The gift wasn’t sent, and nothing was charged' },

  'gift.birthday.title': { fa: 'هدیهٔ تولد برای {name}', en: 'A birthday gift for {name}' },
  'gift.birthday.shelf': { fa: 'هدیهٔ تولد', en: 'Birthday gift' },
  'gift.birthday.shelfSub': { fa: 'به همین مناسبت', en: 'For the occasion' },

  'gift.wishes.theirs': { fa: 'آرزوهای {name}', en: '{name}’s wishlist' },
  'gift.wishes.theirsSub': { fa: 'به انتخاب خودشان', en: 'Chosen by them' },
  'gift.wishes.mark': { fa: 'در فهرست آرزوهایشان', en: 'On their wishlist' },
  'gift.wishes.granted': { fa: 'آرزوی {name} را برآورده کردید', en: 'You granted {name}’s wish' },
  'gift.wishes.mine': { fa: 'فهرست آرزوهای من', en: 'My wishlist' },
  'gift.wishes.count': { fa: '{a} از {b}', en: '{a} of {b}' },
  'gift.wishes.hint': { fa: 'هر کس برایتان هدیه انتخاب کند، این‌ها را می‌بیند', en: 'Shown to whoever chooses a gift for you' },
  'gift.wishes.explain': {
    fa: 'تا سه هدیه انتخاب کنید. هر کس بخواهد برایتان هدیه بفرستد، اول این‌ها را می‌بیند و هر کدام که به دستتان برسد، از فهرست بیرون می‌رود.',
    en: 'Choose up to three. Whoever picks a gift for you sees them first, and each one leaves the list once someone sends it.',
  },
  'gift.wishes.failed': {
    fa: 'شاید فهرست آرزوهایتان ذخیره نشده باشد. دوباره تلاش کنید.',
    en: 'Your wishlist may not have been saved. Try again.',
  },
  'gift.wishes.save': { fa: 'ذخیره ({a} از {b})', en: 'Save ({a} of {b})' },

  'gift.tab.got': { fa: 'دریافتی · {n}', en: 'Received · {n}' },
  'gift.tab.sent': { fa: 'ارسالی · {n}', en: 'Sent · {n}' },
  'gift.empty.got': { fa: 'هدیه‌ای روی قفسه نیست', en: 'No gifts on your shelf' },
  'gift.empty.sent': { fa: 'هنوز هدیهٔ ارسالی اینجا نیست', en: 'No sent gifts here yet' },
  'gift.empty.got.sub': { fa: 'هر هدیه‌ای که برسد، اینجا روی قفسه می‌نشیند.', en: 'Whatever you’re given comes to stand on this shelf.' },
  'gift.empty.sent.sub': { fa: 'با یک چای هم می‌شود کسی را خوشحال کرد.', en: 'Even a cup of tea can make someone’s day.' },
  'gift.worth': { fa: 'قیمت این هدیه‌ها روی هم', en: 'What these gifts cost in all' },
  'gift.sendSomeone': { fa: 'ارسال هدیه', en: 'Send a gift' },
  'gift.pickPerson': { fa: 'برای چه کسی؟', en: 'Who is it for?' },

  'gift.from': { fa: 'از {name}', en: 'From {name}' },
  'gift.to': { fa: 'برای {name}', en: 'To {name}' },
  'gift.fromSender': { fa: 'از طرف', en: 'From' },
  'gift.from.chest': { fa: 'از صندوق', en: 'From a chest' },
  'gift.melt': { fa: 'تبدیل به {n} سکه', en: 'Convert to {n|coin|coins}' },
  'gift.melt.sure': {
    fa: 'این هدیه برای همیشه از قفسه‌تان می‌رود و سکه‌هایش همین حالا اضافه می‌شوند.',
    en: 'The gift leaves your shelf for good, and you get the coins right away.',
  },
  'gift.melt.do': { fa: 'تبدیل به سکه', en: 'Convert to coins' },

  'gift.thanks': { fa: 'تشکر', en: 'Thank' },
  'gift.thanks.done': { fa: 'تشکر کردید', en: 'Thanked' },
  'gift.thanks.quick': { fa: 'ارسال «ممنونم»', en: 'Send “Thank you”' },
  'gift.thanks.back': { fa: 'هدیهٔ متقابل', en: 'Gift back' },
  'gift.thanks.msg': { fa: 'برای {gift} ممنونم! 🎁', en: 'Thank you for the {gift}! 🎁' },
  'gift.sender.message': { fa: 'پیام', en: 'Message' },
  'gift.sender.profile': { fa: 'پروفایل', en: 'Profile' },

  'gift.new.one': { fa: 'یک هدیهٔ تازه', en: 'A new gift' },
  'gift.new.many': { fa: '{n} هدیهٔ تازه', en: '{n|new gift|new gifts}' },
  'gift.new.hint': { fa: 'با انگشت بخراشید', en: 'Scratch it with your finger' },
  'gift.new.open': OPEN,
  'gift.new.next': { fa: 'هدیهٔ بعدی', en: 'Next gift' },
  'gift.new.done': DONE,
  'gift.new.skip': SEE_ALL,
  'gift.new.cut': { fa: '{n} سکه به کیف پولتان اضافه شد', en: '{n|coin|coins} added to your wallet' },
} satisfies Words<'gift'>
