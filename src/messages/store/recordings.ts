import { openDatabase } from '#/lib/openDatabase'
import { fieldsOf } from '#/lib/readFields'

/** What an unsent message carries that no text can hold: the recording, or a picture that only this page has. */
const files = openDatabase('kv-outbox', 'files')

export const keepFile = (clientId: string, owner: string, letter: object, file: Blob): Promise<void> =>
  files.write([[clientId, { owner, letter, file }]])
export const dropFile = (clientId: string): Promise<void> => files.write([], [clientId])

/** Those of the last run. What somebody else has left here is removed. */
export async function readFiles(owner: string): Promise<{ letter: unknown; file: Blob }[]> {
  const found = await files.read()
  const others = found.filter(([, value]) => fieldsOf(value).owner !== owner).map(([key]) => key)
  if (others.length) void files.write([], others)
  return found.flatMap(([, value]) => {
    const { letter, file, owner: whose } = fieldsOf(value)
    return whose === owner && file instanceof Blob ? [{ letter, file }] : []
  })
}
