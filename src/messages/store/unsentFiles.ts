import { openDatabase } from '#/lib/openDatabase'
import { fieldsOf } from '#/lib/readFields'

/** Unsent messages that local storage can't hold: recordings, pictures that only this page has, and words when it is full. */
const letters = openDatabase('kv-outbox', 'files')

/** False: there is no room for it here either. */
export const keepLetter = (clientId: string, owner: string, letter: object, file?: Blob): Promise<boolean> =>
  letters.write([[clientId, { owner, letter, file }]])
export const dropLetter = (clientId: string): Promise<unknown> => letters.write([], [clientId])

/** Those of the last run. What somebody else has left here is removed. */
export async function readLetters(owner: string): Promise<{ letter: unknown; file?: Blob }[]> {
  const found = await letters.read()
  const others = found.filter(([, value]) => fieldsOf(value).owner !== owner).map(([key]) => key)
  if (others.length) void letters.write([], others)
  return found.flatMap(([, value]) => {
    const { letter, file, owner: whose } = fieldsOf(value)
    return whose === owner ? [{ letter, file: file instanceof Blob ? file : undefined }] : []
  })
}
