import type { Words } from '../words'

/** Screen readers read these after “Settings — ”. */
export const attn = {
  'attn.aria.act': { fa: '{n} مورد منتظر شماست', en: '{n|thing needs|things need} you' },
  'attn.aria.know': { fa: 'چیز تازه‌ای برای دیدن هست', en: 'there’s something to see' },
} satisfies Words<'attn'>
