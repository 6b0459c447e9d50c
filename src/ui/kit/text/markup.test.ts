import { expect, test } from 'vitest'
import { readBlocks } from './markup'

const paragraph = (text: string) => ({ kind: 'paragraph', text })
const heading = (text: string) => ({ kind: 'heading', text })
const list = (...items: string[]) => ({ kind: 'list', items })

test.for([
  ['# Title', [heading('Title')]],
  ['# Title\nbody', [paragraph('# Title\nbody')]],
  ['#### x', [paragraph('#### x')]],
  ['#x', [paragraph('#x')]],
  ['- one\r\n• two', [list('one', 'two')]],
  ['- one\ntwo', [paragraph('- one\ntwo')]],
  ['- one\n  - two', [paragraph('- one\n  - two')]],
  ['a\n\n\n\n  b', [paragraph('a'), paragraph('b')]],
  [' \n\n ', []],
] as const)('%j is split into blocks', ([text, blocks]) => {
  expect(readBlocks(text)).toEqual(blocks)
})
