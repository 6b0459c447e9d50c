/*
 * Assembles the location policy as constant data, a bilingual summary followed by an ordered list
 * of blocks. Headings don't wrap their content: a section is simply the blocks between one
 * docHeading call and the next, so moving a heading moves the border of a section. The text first
 * says what stands for a person's place, then covers the map, distance, the phone permission and
 * how long the city is kept, and ends with commitments that new features may not change. There are
 * no table rows and no interpolated values, so the module needs neither docRow nor an address.
 */
import { docHeading, docItem, docNote, docParagraph, docWarning } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

/**
 * Distances are described as bands measured from the chosen city: 2 km reads as "1–3 km" and 12 km
 * as "over 5 km". The paragraph says "four bands" and then lists them, so adding or splitting one
 * means changing the count as well as the list, in both languages. The warning after it gives the
 * reason for bands: exact distances taken from three points would reveal a position, so a finer
 * scale would undercut the argument. Changing the city or turning it off also removes an
 * approximate area saved by an old app version, but posts keep their city name until it is removed
 * there.
 */
export default {
  summary: {
    fa: 'کیورا جای گوشی شما را نمی‌خواند و جای دقیق هیچ‌کس را نشان نمی‌دهد. دیگران فقط شهری را که انتخاب کرده‌اید و یک بازهٔ فاصله می‌بینند.',
    en: 'Kivora never reads your phone’s position and never shows anyone’s exact place. Others see only the city that you chose and a distance band.',
  },
  blocks: [
    docHeading('جای شما در کیورا', 'Your place on Kivora'),
    docParagraph(
      'در پروفایلتان انتخاب می‌کنید که در کدام شهر دیده شوید، یا بدون شهر.',
      'In your profile you choose the city in which you show up, or none.',
    ),
    docItem('**جای گوشی:** کیورا آن را نه می‌خواند و نه می‌فرستد.', '**Your phone’s position:** Kivora neither reads nor sends it.'),
    docItem('**شهر شما:** نامش را دیگران می‌بینند.', '**Your city:** others see its name.'),
    docItem(
      '**جای شما روی نقشه:** محدوده‌ای در همان شهر، نه جایی که واقعاً هستید.',
      '**Your place on the map:** an area in that city, not where you really are.',
    ),

    docHeading('نقشه', 'The map'),
    docParagraph(
      'پشت کارت هر کس، نقشهٔ شهرش را می‌بینید. دایرهٔ روی نقشه محدوده‌ای تقریبی است.',
      'Behind a person’s card you see a map of their city. The circle on it is an approximate area.',
    ),
    docNote(
      'چرا شهر و نه جای گوشی؟ چون چیزی که از گوشی بیرون نمی‌رود، نه لو می‌رود و نه کسی از آن سوءاستفاده می‌کند.',
      'Why a city and not your phone’s position? What never leaves the phone can’t leak or be misused.',
    ),
    docParagraph(
      'تصویر نقشه از سرویس دیگری می‌آید. آن سرویس نشانی اینترنتی گوشی و بخشی از نقشه را که باز کرده‌اید می‌بیند.',
      'The map’s images come from another service, which sees your phone’s internet address and the part of the map that you open.',
    ),

    docHeading('فاصله', 'Distance'),
    docParagraph(
      'فاصله را از شهر شما حساب می‌کنیم و همیشه یکی از این چهار بازه است: کمتر از ۱ کیلومتر، ۱ تا ۳ کیلومتر، ۳ تا ۵ کیلومتر، بیشتر از ۵ کیلومتر.',
      'Distance is measured from your city and is always one of four bands: under 1 km, 1–3 km, 3–5 km or over 5 km.',
    ),
    docWarning(
      'فاصلهٔ دقیق خطرناک است. هر کس آن را از سه نقطه اندازه بگیرد، جای طرف مقابل را پیدا می‌کند. برای همین هرگز نشانش نمی‌دهیم.',
      'Exact distances are dangerous. Measured from three points, they give away where someone is. That is why we never show them.',
    ),

    docHeading('اجازهٔ موقعیت', 'The location permission'),
    docItem('کیورا این اجازه را از شما نمی‌خواهد.', 'Kivora doesn’t ask you for it.'),
    docItem('در پس‌زمینه هم جای گوشی را نمی‌خوانیم.', 'We don’t read your phone’s position in the background either.'),
    docItem(
      'اگر قبلاً این اجازه را داده‌اید، در تنظیمات گوشی پسش بگیرید. چیزی از کیورا کم نمی‌شود.',
      'If you gave it earlier, you can take it back in your phone’s settings. Nothing in Kivora needs it.',
    ),

    docHeading('شهری که خودتان انتخاب می‌کنید', 'A city of your choice'),
    docParagraph(
      'هر کس می‌تواند هر شهری را انتخاب کند. پس شهر یک نفر ثابت نمی‌کند که او آنجاست.',
      'Anyone can choose any city, so a person’s city doesn’t prove that they are there.',
    ),

    docHeading('تا کی نگه می‌داریم', 'How long we keep it'),
    docItem(
      'شهرتان تا وقتی می‌ماند که عوضش کنید یا در «تنظیمات ← حریم خصوصی» خاموشش کنید.',
      'Your city stays until you change it, or turn it off in Settings → Privacy.',
    ),
    docItem(
      'اگر نسخه‌ای قدیمی از برنامه محدودهٔ تقریبی گوشی را ثبت کرده باشد، همین دو کار آن را هم پاک می‌کند.',
      'If an old version of the app saved your phone’s approximate area, doing either removes that too.',
    ),
    docItem('مختصات دقیق هرگز ذخیره نمی‌شود.', 'Precise coordinates are never stored.'),
    docItem(
      'سابقه‌ای از رفت‌وآمد شما نداریم. فقط پست‌هایتان نام شهر آن زمان را نگه می‌دارند، تا وقتی آن را بردارید.',
      'There is no history of your movements. Only your posts keep the name of your city at the time, until you remove it.',
    ),

    docHeading('خط‌های قرمز', 'Red lines'),
    docParagraph('هیچ امکان تازه‌ای این‌ها را عوض نمی‌کند:', 'No new feature changes these:'),
    docItem(
      'جای دقیق شما را به هیچ‌کس نشان نمی‌دهیم، به عضوهای طلایی هم نه.',
      'We don’t show your exact position to anyone, Gold members included.',
    ),
    docItem('فاصلهٔ دقیق را نشان نمی‌دهیم.', 'We don’t show exact distances.'),
    docItem('در پس‌زمینه دنبالتان نمی‌کنیم.', 'We don’t follow you in the background.'),
    docItem('از جاهایی که رفته‌اید مسیر نمی‌سازیم.', 'We don’t piece together where you have been.'),
    docItem('موقعیتتان را نمی‌فروشیم و به تبلیغ‌دهنده نمی‌دهیم.', 'We don’t sell your location or give it to advertisers.'),
  ],
} satisfies LegalDoc
