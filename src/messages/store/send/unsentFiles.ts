import { openDatabase } from '#/core/storage/openDatabase'
import { fieldsOf } from '#/lib/readFields'

/** Unsent messages that don't fit into local storage: recordings, pictures that exist only in this page, and text when storage is full. */
const messages = openDatabase('kv-outbox', 'files')

/** Returns false if there is no room here either. Phones already store entries under the name `letter`. */
export const saveUnsentMessage = (clientId: string, owner: string, entry: object, file?: Blob): Promise<boolean> =>
  messages.write([[clientId, { owner, letter: entry, file }]])
export const deleteUnsentMessage = (clientId: string): Promise<unknown> => messages.write([], [clientId])

/** The messages of the last run. Removes those of other users. */
export async function loadUnsentMessages(owner: string): Promise<{ entry: unknown; file?: Blob }[]> {
  const found = await messages.read()
  const others = found.filter(([, value]) => fieldsOf(value).owner !== owner).map(([key]) => key)
  if (others.length) void messages.write([], others)
  return found.flatMap(([, value]) => {
    const { letter: entry, file, owner: fileOwner } = fieldsOf(value)
    return fileOwner === owner ? [{ entry, file: file instanceof Blob ? file : undefined }] : []
  })
}
