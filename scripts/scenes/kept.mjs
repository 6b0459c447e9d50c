// Captions of the hand-drawn pictures in public/scenes.
export const KEPT = {
  bridge: {
    topic: 'city',
    fa: 'چراغ‌ها که روشن شد، یک نفر زیر پل شروع کرد به خواندن.',
    en: 'The lamps came on, and someone under the bridge began to sing.',
  },
  ash: { topic: 'food', fa: 'آش رشتهٔ امروز با کشک زیاد، چون هیچ‌کس نپرسید.', en: 'Today’s noodle soup, extra kashk, because nobody asked.' },
  umbrella: { topic: 'city', fa: 'چترم را پیدا کردم. باران هم مرا پیدا کرد.', en: 'I found my umbrella. The rain found me.' },
  tea: { topic: 'food', fa: 'چای، قند و بیست دقیقه سکوت.', en: 'Tea, sugar and twenty minutes of quiet.' },
  vinyl: { topic: 'music', fa: 'روی دوم این صفحه را هیچ‌کس به اندازهٔ من گوش نداده.', en: 'Nobody has played side B as often as I have.' },
  yalda: {
    topic: 'family',
    fa: 'یلدا مبارک! فال حافظ هم گفت «کمتر هندوانه بخور».',
    en: 'Happy Yalda! Even Hafez says I should go easy on the watermelon.',
  },
  cat: { topic: 'pets', fa: 'هر شب همین ساعت، شهر را بازرسی می‌کند.', en: 'Every night at this hour she inspects the city.' },
  glide: { topic: 'travel', fa: 'پاهایم هنوز می‌لرزد. فردا دوباره می‌پرم.', en: 'My legs are still shaking. I’m jumping again tomorrow.' },
  bike: { topic: 'city', fa: 'خرید امروز: گل. فقط گل.', en: 'Today’s shopping: flowers. Only flowers.' },
  stage: {
    topic: 'music',
    fa: 'اولین اجرایمان! دو سیم پاره شد و هیچ‌کس نفهمید.',
    en: 'Our first gig! Two strings broke and nobody noticed.',
  },
  flowers: {
    topic: 'work',
    fa: 'لاله‌ها امروز صبح رسیدند. تا ظهر نمی‌مانند.',
    en: 'The tulips came in this morning. They won’t last till noon.',
  },
  dome: { topic: 'travel', fa: 'بادبادکم بالاتر از گنبد رفت و دیگر برنگشت.', en: 'My kite went higher than the dome and never came back.' },
  chess: { topic: 'games', fa: 'اسب سفید مال من است. حریف می‌خواهم.', en: 'The white knight’s mine. Looking for an opponent.' },
  desert: { topic: 'stars', fa: 'چادر کوچک، آسمان بزرگ.', en: 'Small tent, big sky.' },
  forest: { topic: 'travel', fa: 'جاده در مه گم شد، ما هم دنبالش.', en: 'The road got lost in the fog, and so did we.' },
  alley: { topic: 'city', fa: 'کوچهٔ بچگی‌هایم. در آبی هنوز جیرجیر می‌کند.', en: 'The lane I grew up in. The blue door still creaks.' },
  peak: {
    topic: 'hiking',
    fa: 'دماوند از پشت ابر بیرون آمد و همه ساکت شدند.',
    en: 'Damavand came out of the clouds, and everyone went quiet.',
  },
  sea: {
    topic: 'sea',
    fa: 'آخرین آفتاب تابستان. یک دقیقه دیرتر رسیده بودم، نمی‌دیدمش.',
    en: 'The last sun of summer. A minute later and I’d have missed it.',
  },
  latte: { topic: 'food', fa: 'باریستا قلب کشید. فکر کنم برای همه می‌کشد.', en: 'The barista drew a heart. I think everyone gets one.' },
}
