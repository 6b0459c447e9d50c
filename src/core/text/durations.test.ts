import { expect, test } from 'vitest'
import { timerText } from './durations'

test.each([
  [65, '1:05', '۰۱:۰۵'],
  [59.9, '0:59', '۰۰:۵۹'],
  [3665, '1:01:05', '۰۱:۰۱:۰۵'],
  [-3, '0:00', '۰۰:۰۰'],
  [Number.NaN, '0:00', '۰۰:۰۰'],
])('%f seconds', (seconds, en, wideFa) => {
  expect([timerText(seconds, 'en'), timerText(seconds, 'fa', true)]).toEqual([en, wideFa])
})
