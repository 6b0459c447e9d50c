/*
 * Supplies the bilingual text that explains how a selfie is compared with the profile photo, what
 * the resulting badge means and how long the pictures are kept. The path
 * `./bodies/verification.ts` is the key under which `loadLegalDoc` finds it for the id
 * `verification`. Its summary repeats promises that the blocks spell out, so the two have to
 * change together: the limit of 30 days stands in the summary and in an item, each time in two
 * languages. The terms also describe the badge in their warning, which has to agree with the first
 * section here.
 */
import { docHeading, docItem, docNote, docParagraph, docWarning } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

/**
 * Pairs of `**` make words bold in paragraphs, items, notes and warnings, and both languages need
 * the same number of marks: “**separate**” has two in English, and so has its Persian counterpart.
 * Headings and the summary are shown as they are, so marks there would appear as asterisks, and
 * the test rejects them. The test also counts 6 headings, 6 paragraphs, 12 items, 1 note and 1
 * warning, so adding or removing a block means changing its row there.
 */
export default {
  summary: {
    fa: 'سلفی شما را یک نفر از تیم کیورا با عکس پروفایل مقایسه می‌کند، نه یک نرم‌افزار. هیچ کاربری آن را نمی‌بیند و حداکثر ۳۰ روز پس از نتیجه پاک می‌شود.',
    en: 'A person on our team compares your selfie with your profile photo, not a machine. No user ever sees it, and it is deleted at most 30 days after the decision.',
  },
  blocks: [
    docHeading('معنی نشان', 'What the badge means'),
    docParagraph(
      '**چه می‌گوید:** یک نفر از تیم کیورا سلفی را کنار عکس پروفایل گذاشته و در هر دو یک آدم را دیده است.',
      '**What it says:** someone on our team held a selfie next to the profile photo and saw the same person in both.',
    ),
    docWarning(
      '**چه نمی‌گوید:** نام و سن آن شخص درست است یا نه، و نیتش چیست. همان‌قدر مراقب باشید که با هر آدم تازه‌ای هستید.',
      '**What it doesn’t say:** whether the name and age are true, or what the person intends. Stay as careful as with anyone new.',
    ),

    docHeading('چطور انجام می‌شود', 'How it works'),
    docParagraph(
      'اول باید عکس پروفایلی از خودتان داشته باشید. چهره‌های آمادهٔ کیورا تأیید نمی‌شوند.',
      'First you need a profile photo of yourself. Kivora’s ready-made faces can’t be verified.',
    ),
    docItem('در حالت‌هایی که برنامه نشان می‌دهد چند عکس می‌گیرید.', 'You take a few pictures in the poses that the app shows.'),
    docItem('یک نفر از تیم کیورا آن‌ها را بررسی می‌کند.', 'A person on our team reviews them.'),
    docItem('نتیجه حداکثر تا ۲۴ ساعت بعد می‌رسد.', 'You have the result within 24 hours at most.'),
    docItem('این کار اختیاری است: حالا، بعداً یا هیچ‌وقت.', 'It is up to you: now, later or never.'),

    docHeading('بدون تشخیص چهره', 'No face recognition'),
    docParagraph(
      'هیچ نرم‌افزاری چهرهٔ شما را اندازه نمی‌گیرد و از آن الگویی نمی‌سازد.',
      'No software measures your face or makes a template of it.',
    ),
    docNote(
      'اگر روزی بخواهیم مقایسه خودکار شود، اول این سند تغییر می‌کند و بعد از شما رضایتی **جداگانه** می‌گیریم.',
      'Should we ever want to match faces automatically, this document changes first, and then we ask for your **separate** consent.',
    ),

    docHeading('تصویرها کجا می‌روند', 'Where the pictures go'),
    docItem('در فضایی خصوصی و جدا از عکس‌های پروفایل نگه داشته می‌شوند.', 'They are kept in private storage, apart from profile photos.'),
    docItem('هیچ کاربری هرگز آن‌ها را نمی‌بیند.', 'No user ever sees them.'),
    docItem('هر بار که کسی از تیم بازشان کند، ثبت می‌شود.', 'Each time someone on our team opens them, it is logged.'),
    docItem('حداکثر ۳۰ روز پس از نتیجه پاک می‌شوند.', 'They are deleted within 30 days of the decision.'),
    docItem('برای هیچ کار دیگری به کار نمی‌روند.', 'They are used for nothing else.'),
    docItem(
      'اگر حسابتان را حذف کنید، همان لحظه در صف حذف قرار می‌گیرند.',
      'If you delete your account, they enter the deletion queue at once.',
    ),

    docHeading('اگر تأیید نشد', 'If it doesn’t work out'),
    docItem(
      '**دوباره عکس بگیرید:** عکس‌ها تار یا تاریک بوده‌اند یا چهره کامل پیدا نبوده است.',
      '**Take them again:** the pictures were blurred or dark, or your face was partly hidden.',
    ),
    docItem(
      '**یکی نبودند:** در سلفی و عکس پروفایل یک آدم دیده نشده است. اگر فکر می‌کنید اشتباه شده، سلفی‌های تازه بفرستید یا به پشتیبانی بنویسید.',
      '**No match:** the selfie and the profile photo didn’t show the same person. If you think that is wrong, send new selfies or write to support.',
    ),
    docParagraph(
      'در هیچ‌کدام حسابتان بسته نمی‌شود و چیزی از امکاناتتان کم نمی‌شود.',
      'Neither closes your account or takes a feature away from you.',
    ),

    docHeading('وقتی عکس پروفایل عوض می‌شود', 'When your profile photo changes'),
    docParagraph(
      'نشان مال همان عکسی است که بررسی شده. اگر عکس پروفایلتان را عوض کنید، نشان برداشته می‌شود.',
      'The badge belongs to the photo that was checked. If you change your profile photo, you lose it.',
    ),
    docParagraph('با یک سلفی تازه می‌توانید دوباره آن را بگیرید.', 'A new selfie can bring it back.'),
  ],
} satisfies LegalDoc
