import type { Words } from '../words'

export const setup = {
  'setup.gender.label': { fa: 'جنسیت', en: 'Gender' },
  'setup.gender.woman': { fa: 'زن', en: 'Woman' },
  'setup.gender.man': { fa: 'مرد', en: 'Man' },
  'setup.gender.other': { fa: 'نمی‌خواهم بگویم', en: 'I’d rather not say' },

  'setup.place.off.explain': {
    fa: 'در اطراف دیده نمی‌شوید و فاصله‌ها نامعلوم می‌مانند.',
    en: 'You aren’t shown in Around, and distances stay unknown.',
  },
  'setup.review.place.device': { fa: 'جای این گوشی', en: 'Where this phone is' },
  'setup.review.place.manual': { fa: 'شهری که انتخاب کرده‌اید', en: 'The city you chose' },

  'setup.verify.pose1': { fa: 'روبه‌رو را نگاه کنید', en: 'Look straight ahead' },
  'setup.verify.pose2': { fa: 'لبخند بزنید', en: 'Smile' },
  'setup.verify.pose3': { fa: 'سرتان را کمی بچرخانید', en: 'Turn your head a little' },
} satisfies Words<'setup'>
