/*
 * Times checkWords on a text of ordinary length and on very long ones, where a cost growing faster
 * than the text would show.
 */
import { bench } from 'vitest'
import { checkWords } from './checkWords'

const PERSIAN = 'سلام! دیروز با بچه‌ها رفتیم کوه، هوا عالی بود؛ جایت خالی. آخر هفته می‌آیی؟ '
const ENGLISH = 'Hello! We went hiking yesterday, and the weather was great. Are you coming along at 5? '

for (const [name, text] of Object.entries({ Persian: PERSIAN, English: ENGLISH }))
  bench(`check 500 characters of ${name}`, () => void checkWords(text.repeat(7).slice(0, 500), 'comment'))

// The harmless phrase is the costly case, because every finding is compared with the harmless
// spans until one contains it.
for (const [name, text] of Object.entries({
  Persian: PERSIAN,
  English: ENGLISH,
  'one Persian word': 'کتاب',
  'harmless finds': 'می کونی، ',
}))
  bench(`check 100,000 characters of ${name}`, () => void checkWords(text.repeat(Math.ceil(100_000 / text.length)), 'comment'), {
    time: 0,
    iterations: 5,
    warmupIterations: 1,
  })
