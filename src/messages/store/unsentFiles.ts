import { openDatabase } from '#/lib/openDatabase'
import { fieldsOf } from '#/lib/readFields'

/** Unsent messages that don't fit into local storage: recordings, pictures that exist only in this page, and text when storage is full. */
const letters = openDatabase('kv-outbox', 'files')

/** Returns false if there is no room here either. */
export const keepLetter = (clientId: string, owner: string, letter: object, file?: Blob): Promise<boolean> =>
  letters.write([[clientId, { owner, letter, file }]])
export const dropLetter = (clientId: string): Promise<unknown> => letters.write([], [clientId])

/** The messages of the last run. Removes those of other users. */
export async function readLetters(owner: string): Promise<{ letter: unknown; file?: Blob }[]> {
  const found = await letters.read()
  const others = found.filter(([, value]) => fieldsOf(value).owner !== owner).map(([key]) => key)
  if (others.length) void letters.write([], others)
  return found.flatMap(([, value]) => {
    const { letter, file, owner: whose } = fieldsOf(value)
    return whose === owner ? [{ letter, file: file instanceof Blob ? file : undefined }] : []
  })
}
