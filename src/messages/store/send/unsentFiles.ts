import { openDatabase } from '#/core/storage/openDatabase'
import { fieldsOf } from '#/lib/readFields'

/** Unsent messages that don't fit into local storage: recordings, pictures that exist only in this page, and text when storage is full. */
const messages = openDatabase('kv-outbox', 'files')

/** Returns false if there is no room here either. */
export const saveUnsentMessage = (clientId: string, owner: string, letter: object, file?: Blob): Promise<boolean> =>
  messages.write([[clientId, { owner, letter, file }]])
export const deleteUnsentMessage = (clientId: string): Promise<unknown> => messages.write([], [clientId])

/** The messages of the last run. Removes those of other users. */
export async function loadUnsentMessages(owner: string): Promise<{ letter: unknown; file?: Blob }[]> {
  const found = await messages.read()
  const others = found.filter(([, value]) => fieldsOf(value).owner !== owner).map(([key]) => key)
  if (others.length) void messages.write([], others)
  return found.flatMap(([, value]) => {
    const { letter, file, owner: fileOwner } = fieldsOf(value)
    return fileOwner === owner ? [{ letter, file: file instanceof Blob ? file : undefined }] : []
  })
}
