import { docHeading, docItem, docNote, docParagraph, docWarning } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

export default {
  summary: {
    fa: 'پشت هر کارت یک آدم است. این قواعد می‌گوید چه رفتاری در کیورا جا دارد و چه رفتاری حساب را می‌بندد. برای همه یکسان است.',
    en: 'Behind every card is a person. These guidelines say what belongs on Kivora and what gets an account closed. They are the same for everyone.',
  },
  blocks: [
    docHeading('اصل کلی', 'The principle'),
    docParagraph('با دیگران همان‌طور رفتار کنید که رودررو می‌کردید.', 'Treat people as you would face to face.'),
    docParagraph('اگر کسی «نه» گفت یا جواب نداد، اصرار نکنید.', 'If someone says no, or doesn’t answer, leave it at that.'),

    docHeading('آزار', 'Harassment'),
    docItem('به کسی توهین نکنید و تحقیرش نکنید.', 'Don’t insult or humiliate anyone.'),
    docItem('کسی را تهدید نکنید، حتی به شوخی.', 'Don’t threaten anyone, not even as a joke.'),
    docItem('به کسی که شما را رد یا مسدود کرده دوباره پیام ندهید.', 'Don’t write again to someone who has turned you down or blocked you.'),
    docItem('دیگران را به جان کسی نیندازید.', 'Don’t set others on anybody.'),

    docHeading('محتوای جنسی و برهنگی', 'Sexual content and nudity'),
    docItem(
      'عکس و ویدیوی برهنه یا جنسی منتشر نکنید و آن را عکس پروفایل نگذارید.',
      'Don’t post nude or sexual photos and videos, and don’t use them as your profile photo.',
    ),
    docItem('برای کسی عکس برهنه یا پیام جنسی ناخواسته نفرستید.', 'Don’t send anyone nude photos or unwanted sexual messages.'),
    docItem(
      'عکس خصوصی دیگران را پخش نکنید. رابطهٔ جنسی در برابر پول را نه بخواهید و نه پیشنهاد بدهید.',
      'Don’t pass on anyone’s intimate photos, and don’t ask for or offer sex for money.',
    ),

    docHeading('نفرت‌پراکنی', 'Hate'),
    docParagraph(
      'به کسی به‌خاطر قومیت، زبان، دین، جنسیت، معلولیت یا هر چیز دیگری که بخشی از وجود اوست حمله نکنید.',
      'Don’t attack anyone for their ethnicity, language, religion, gender, disability or anything else that is part of who they are.',
    ),

    docHeading('جعل هویت', 'Impersonation'),
    docItem('نام یا عکس کس دیگری را به‌جای مال خودتان نگذارید.', 'Don’t use another person’s name or photos as your own.'),
    docItem(
      'خودتان را به‌جای تیم کیورا، یک شرکت یا نهادی رسمی جا نزنید.',
      'Don’t pose as the Kivora team, a company or a public authority.',
    ),
    docItem('دربارهٔ سنتان دروغ نگویید.', 'Don’t lie about your age.'),

    docHeading('کلاهبرداری و پول', 'Scams and money'),
    docWarning(
      'در کیورا هیچ‌کس نباید از شما پول بخواهد. دلیلش هرچه باشد، پول ندهید و گزارش کنید.',
      'Nobody on Kivora should ask you for money. Whatever the reason, don’t pay, and report it.',
    ),
    docItem('از کسی پول، شارژ، مشخصات کارت یا کد نخواهید.', 'Don’t ask anyone for money, phone credit, card details or codes.'),
    docItem('سرمایه‌گذاری، قرعه‌کشی یا سود تضمینی پیشنهاد ندهید.', 'Don’t offer investments, lotteries or guaranteed profits.'),

    docHeading('افراد زیر ۱۸ سال', 'Minors'),
    docWarning(
      'محتوا یا رفتار جنسی که پای فردی زیر ۱۸ سال در آن باشد حذف می‌شود، حساب برای همیشه بسته می‌شود و موضوع به مراجع قانونی گزارش می‌شود. نه اخطاری در کار است و نه اعتراضی پذیرفته می‌شود.',
      'Sexual content or behaviour that involves anyone under 18 is removed, the account is closed for good, and it is reported to the authorities. There is no warning and no appeal.',
    ),

    docHeading('اطلاعات دیگران', 'Other people’s information'),
    docParagraph(
      'شماره، نشانی، محل کار، گفتگو یا عکس خصوصی کسی را بدون اجازه‌اش منتشر نکنید.',
      'Don’t publish anyone’s number, address, workplace, conversations or private photos without their permission.',
    ),

    docHeading('هرزنامه', 'Spam'),
    docItem('یک پیام را برای آدم‌های زیادی نفرستید.', 'Don’t send the same message to lots of people.'),
    docItem('کالا، کانال یا برنامهٔ دیگری را تبلیغ نکنید.', 'Don’t advertise goods, channels or other apps.'),
    docItem('از ربات استفاده نکنید و دنبال‌کننده نخرید.', 'Don’t use bots, and don’t buy followers.'),

    docHeading('آسیب به خود', 'Self-harm'),
    docParagraph(
      'محتوایی که آسیب زدن به خود را تشویق کند یا یاد بدهد حذف می‌شود.',
      'We remove content that encourages self-harm or shows how it is done.',
    ),
    docParagraph(
      'اگر به آسیب زدن به خودتان فکر می‌کنید، با آن تنها نمانید. با کسی که به او اعتماد دارید حرف بزنید. در ایران، اورژانس اجتماعی با شمارهٔ ۱۲۳ شبانه‌روز پاسخ‌گوست.',
      'If you are thinking of harming yourself, don’t stay alone with it. Talk to someone you trust. In Iran, the social emergency service answers on 123, day and night.',
    ),

    docHeading('اگر قاعده‌ای زیر پا گذاشته شود', 'When a rule is broken'),
    docParagraph(
      'بسته به شدت و تکرار، یکی از این‌ها پیش می‌آید: اخطار، حذف محتوا، محدود شدن بخشی از امکانات، بسته شدن موقت حساب یا بسته شدن همیشگی آن.',
      'Depending on how serious it is and whether it happened before, we give a warning, remove the content, restrict some features, or close the account for a time or for good.',
    ),
    docNote(
      'فکر می‌کنید اشتباه کرده‌ایم؟ راه اعتراض در سند «گزارش و اعتراض» آمده است.',
      'Do you think we got it wrong? Reporting & Appeals says how to appeal.',
    ),
  ],
} satisfies LegalDoc
