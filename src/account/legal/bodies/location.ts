import { docHeading, docItem, docNote, docParagraph, docWarning } from '#/ui/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

export default {
  summary: {
    fa: 'کیورا جای دقیق هیچ‌کس را نشان نمی‌دهد. گوشی موقعیت را به محدوده‌ای حدوداً ۷۰۰ متری گرد می‌کند و دیگران فقط یک شهر یا یک بازهٔ فاصله را می‌بینند.',
    en: 'Kivora never shows anyone’s exact position. Your phone rounds it to an area of about 700 metres, and others see only a city or a distance band.',
  },
  blocks: [
    docHeading('سه موقعیت، جدا از هم', 'Three locations, kept apart'),
    docParagraph(
      'هر کدام کار خودش را دارد و هیچ‌کدام جای دیگری را نمی‌گیرد.',
      'Each has a purpose of its own, and none takes the place of another.',
    ),
    docItem(
      '**موقعیت گوشی:** نقطه‌ای که خود گوشی می‌داند. از گوشی بیرون نمی‌رود.',
      '**Device location:** the point that your phone knows. It never leaves the phone.',
    ),
    docItem(
      '**موقعیت گردشده:** همان نقطه روی شبکهٔ ۷۰۰ متری. با آن آدم‌های اطراف را پیدا می‌کنیم.',
      '**Rounded location:** the same point on the 700-metre grid. We use it to find the people around you.',
    ),
    docItem(
      '**موقعیت نمایشی:** آنچه دیگران می‌بینند، یعنی نام شهر یا بازهٔ فاصله.',
      '**Display location:** what others see, which is a city or a distance band.',
    ),

    docHeading('شبکهٔ ۷۰۰ متری', 'The 700-metre grid'),
    docParagraph(
      'نقشه به خانه‌هایی ثابت به پهنای حدود ۷۰۰ متر تقسیم شده است. هر جای یک خانه که باشید، انگار در مرکز آن هستید.',
      'The map is divided into fixed squares about 700 metres wide. Wherever you are in a square, you count as being at its centre.',
    ),
    docNote(
      'چرا شبکهٔ ثابت و نه جابه‌جایی تصادفی؟ چون با اندازه‌گیری زیاد و میانگین گرفتن، جابه‌جایی تصادفی بی‌اثر می‌شود. شبکهٔ ثابت همیشه همان یک جواب را می‌دهد.',
      'Why a fixed grid and not a random offset? Whoever measures often enough can average random offsets out. A fixed grid gives the same answer every time.',
    ),
    docParagraph(
      'نشان‌های روی نقشه کمی از هم فاصله می‌گیرند، فقط برای اینکه روی هم نیفتند. جای نشان، جای آن آدم نیست.',
      'Pins on the map are spread a little, only so that they don’t overlap. Where a pin stands is not where the person is.',
    ),

    docHeading('فاصله', 'Distance'),
    docParagraph(
      'فاصله همیشه یکی از این چهار بازه است: کمتر از ۱ کیلومتر، ۱ تا ۳ کیلومتر، ۳ تا ۵ کیلومتر، بیش از ۵ کیلومتر.',
      'Distance is always one of four bands: under 1 km, 1–3 km, 3–5 km or over 5 km.',
    ),
    docWarning(
      'فاصلهٔ دقیق خطرناک است. هر کس آن را از سه نقطه اندازه بگیرد، جای طرف مقابل را پیدا می‌کند. برای همین هرگز نشانش نمی‌دهیم.',
      'Exact distances are dangerous. Measured from three points, they give away where someone is. That is why we never show them.',
    ),

    docHeading('اجازهٔ موقعیت', 'The location permission'),
    docItem('فقط موقعیت تقریبی را می‌خواهیم، نه موقعیت دقیق را.', 'We ask for the approximate location only, never for the precise one.'),
    docItem('فقط وقتی می‌پرسیم که «اطراف من» را انتخاب کنید.', 'We ask only when you choose “Around me”.'),
    docItem('در پس‌زمینه موقعیت را نمی‌خوانیم.', 'We never read it in the background.'),
    docItem(
      'اگر اجازه ندهید، فقط «اطراف من» بسته می‌ماند. بقیهٔ کیورا کار می‌کند.',
      'If you refuse, only “Around me” stays closed. The rest of Kivora works.',
    ),

    docHeading('شهری که خودتان انتخاب می‌کنید', 'A city of your choice'),
    docParagraph(
      'می‌توانید به‌جای موقعیت گوشی، شهری را انتخاب کنید. کنارش نوشته می‌شود که انتخابی است تا کسی به اشتباه نیفتد.',
      'Instead of your phone’s location you can choose a city. It is labelled as chosen, so that nobody is misled.',
    ),

    docHeading('تا کی نگه می‌داریم', 'How long we keep it'),
    docItem('موقعیت گردشده تا وقتی می‌ماند که «اطراف من» روشن باشد.', 'The rounded location stays while “Around me” is on.'),
    docItem('مختصات دقیق هرگز ذخیره نمی‌شود.', 'Precise coordinates are never stored.'),
    docItem('سابقه‌ای از رفت‌وآمد شما نداریم.', 'There is no history of your movements.'),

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
