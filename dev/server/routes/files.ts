import { type Call, Failure, fileReply, route } from '../route'
import type { World } from '../world'

const filesOf = (world: World) => world.dataOf('files', () => new Map<string, { bytes: Uint8Array; type: string }>())

/** Stores bytes and returns their path. `withHost` turns it into a full address. */
export function keepBytes(world: World, bytes: Uint8Array, type: string, id = world.nextId()): string {
  filesOf(world).set(String(id), { bytes, type })
  return `${world.root}/v1/files/${id}`
}

/** Stores an uploaded file likewise. */
export const keepFile = async ({ world }: Pick<Call, 'world'>, upload: Blob): Promise<string> =>
  keepBytes(world, new Uint8Array(await upload.arrayBuffer()), upload.type || 'application/octet-stream')

export const files = [
  /** Public, because pictures in a page send no token. */
  route('GET /files/:id?signature', ({ world, params }) => {
    const kept = filesOf(world).get(params.id!)
    if (!kept) throw new Failure(404, 'not_found')
    return fileReply(kept.bytes, kept.type)
  }),
]
