/*
 * Holds the Persian and English texts about the app itself: its name, its version and its website.
 * The name and the confirmation after copying are shared pairs, so their wording is edited in
 * phrases.
 */
import { COPIED, KIVORA } from '../phrases'
import type { Words } from '../words'

/**
 * `satisfies` checks the keys and both languages but keeps the exact keys in the type, which a
 * plain annotation with `Words` would widen to any string after 'about.'.
 */
export const about = {
  'about.name': KIVORA,
  'about.copy': { fa: 'کپی نسخه', en: 'Copy the version' },
  'about.copy.hint': { fa: 'وقتی به پشتیبانی می‌نویسید، به کار می‌آید', en: 'Handy when you write to support' },
  'about.copied': COPIED,
  'about.site': { fa: 'وب‌سایت کیورا', en: 'Kivora’s website' },
  'about.foot': {
    fa: 'کیورا جای آشنا شدن با آدم‌های تازه است و در ایران ساخته می‌شود.',
    en: 'Kivora is a place to meet new people, made in Iran.',
  },
} satisfies Words<'about'>
