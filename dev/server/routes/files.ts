import { type Call, Failure, file, route } from '../route'
import type { World } from '../world'

const filesOf = (world: World) => world.bag('files', () => new Map<string, { bytes: Uint8Array; type: string }>())

/** Keeps bytes and gives the path at which they are served from now on. It goes out as a whole address (`withHost`). */
export function keepBytes(world: World, bytes: Uint8Array, type: string): string {
  const id = String(world.nextId())
  filesOf(world).set(id, { bytes, type })
  return `${world.root}/v1/files/${id}`
}

/** The same for something uploaded. */
export const keepFile = async ({ world }: Pick<Call, 'world'>, upload: Blob): Promise<string> =>
  keepBytes(world, new Uint8Array(await upload.arrayBuffer()), upload.type || 'application/octet-stream')

export const files = [
  /** Open to everyone, as pictures in a page carry no token. */
  route('GET /files/:id', ({ world, params }) => {
    const kept = filesOf(world).get(params.id!)
    if (!kept) throw new Failure(404, 'not_found')
    return file(kept.bytes, kept.type)
  }),
]
