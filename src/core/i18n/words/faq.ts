/*
 * Texts for a searchable list of common questions in five groups, with a closing line that invites
 * a request when no answer fits.
 */
import type { Words } from '../words'

/**
 * The questions themselves aren't in this table, only the group names and the words around the
 * list, so a new group needs a label here in both languages. In `faq.all.hint`, 1 reads “1 ready
 * answer” and 12 reads “12 ready answers”.
 */
export const faq = {
  'faq.title': { fa: 'پرسش‌های پرتکرار', en: 'Common questions' },
  'faq.search': { fa: 'جستجو در پرسش‌ها', en: 'Search questions' },
  'faq.none': { fa: 'چیزی پیدا نشد', en: 'Nothing found' },
  'faq.foot': {
    fa: 'جوابتان اینجا نبود؟ یک درخواست بفرستید تا خودمان جواب بدهیم.',
    en: 'Not what you were looking for? Send us a request, and we’ll answer.',
  },
  'faq.all': { fa: 'همهٔ پرسش‌ها', en: 'All questions' },
  'faq.all.hint': { fa: '{n} جواب آماده', en: '{n|ready answer|ready answers}' },
  'faq.group.account': { fa: 'حساب و ورود', en: 'Account and signing in' },
  'faq.group.people': { fa: 'آدم‌ها و آشنایی', en: 'People and meeting them' },
  'faq.group.money': { fa: 'خرید، الماس و طلایی', en: 'Purchases, gems and Gold' },
  'faq.group.content': { fa: 'پست‌ها، کاوش و اعلان‌ها', en: 'Posts, Explore and notifications' },
  'faq.group.safety': { fa: 'امنیت و گزارش', en: 'Safety and reporting' },
} satisfies Words<'faq'>
