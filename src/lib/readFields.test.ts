import { expect, test } from 'vitest'
import { fieldsOf, idOf, readList } from './readFields'

test.each([
  ['12', '12'],
  [12, '12'],
  [0, '0'],
  ['', null],
  [null, null],
  [{ id: 12 }, null],
])('the id %j is read as %j', (value, id) => expect(idOf(value)).toBe(id))

test('a missing list is an error, and invalid items are left out', () => {
  const person = ({ id }: Record<string, unknown>) => idOf(id)
  expect(readList([{ id: 1 }, null, 'x', { id: '2' }], person)).toEqual(['1', '2'])
  for (const reply of [{}, { data: null }, '<html>', null]) expect(() => readList(fieldsOf(reply).data, person)).toThrow('a list')
})
