import { bench } from 'vitest'
import { boxOdds, yahtzeeAdvice } from './yahtzeeAdvice'

const dice = [1, 1, 2, 3, 5]

// Both run after a throw, within one frame of 16 ms. A cheap phone is about eight times slower than a desktop computer.
bench('advice and odds after the first throw', () => {
  yahtzeeAdvice({}, dice, 2)
  boxOdds({}, dice, 2)
})
