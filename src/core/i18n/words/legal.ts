/*
 * Labels the list of legal documents, with their versions, dates and acceptance.
 */
import type { Words } from '../words'

/**
 * The intro promises that important changes are announced in the app before they apply, so the
 * release of new terms has to keep that order.
 */
export const legal = {
  'legal.title': { fa: 'حریم خصوصی و قوانین', en: 'Privacy and rules' },
  'legal.intro': {
    fa: 'همهٔ سندها، با نسخه و تاریخشان، اینجاست. تغییرهای مهم را پیش از اجرا در برنامه خبر می‌دهیم.',
    en: 'Every document is here, with its version and date. We announce important changes in the app before they apply.',
  },
  'legal.new': { fa: 'شرایط کیورا تغییر کرده است', en: 'Our terms have changed' },
  'legal.accepted': { fa: 'پذیرفته‌اید', en: 'Accepted' },
  'legal.version': { fa: 'نسخهٔ {v} · از {d}', en: 'Version {v} · from {d}' },
  'legal.web': { fa: 'تازه‌ترین نسخهٔ این متن‌ها در {site} است.', en: 'You’ll find the latest versions at {site}.' },
} satisfies Words<'legal'>
