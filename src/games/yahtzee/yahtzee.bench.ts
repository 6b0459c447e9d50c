import { bench } from 'vitest'
import { boxOdds, yahtzeeAdvice } from './yahtzeeAdvice'

const dice = [1, 1, 2, 3, 5]

// Both are asked after a throw, within one frame of 16 ms; a cheap phone takes some eight times as long as a desk.
bench('advice and odds after the first throw', () => {
  yahtzeeAdvice({}, dice, 2)
  boxOdds({}, dice, 2)
})
