import { bench } from 'vitest'
import { nardHitRisk } from '../rules/nardHitRisk'
import { nardSequences } from '../rules/nardMoves'
import { nardPositions } from '../rules/nardSamples.testing'
import { nardBotMove } from './nardBot'

const positions = nardPositions(3000)
const choices = ({ board, side, dice }: (typeof positions)[number]) => nardSequences(board, side, dice).length
const widest = positions.reduce((most, position) => (choices(position) > choices(most) ? position : most))

let next = 0
const any = () => positions[next++ % positions.length]!

// A frame lasts 16 ms, and a cheap phone is about eight times slower than a desktop computer.
bench('the bot chooses a move', () => {
  const { board, side, dice } = any()
  nardBotMove(board, side, dice, 'hard')
})
bench(`the bot chooses among ${choices(widest)} positions`, () => {
  nardBotMove(widest.board, widest.side, widest.dice, 'hard')
})
bench('the hit risk of every single checker', () => {
  const { board, side } = any()
  nardHitRisk(board, side)
})
