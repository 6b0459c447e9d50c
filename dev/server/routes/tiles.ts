import { Failure, fileReply, route } from '../route'
import { MAX_ZOOM, tile } from '../tiles/tile'
import { originOf } from '../withHost'

/** The map's data. Public, like any tile service. */
export const tiles = [
  route('GET /tiles.json', ({ world, headers }) => {
    const root = world.root.startsWith('http') ? world.root : originOf(headers.host) + world.root
    return { tilejson: '3.0.0', tiles: [`${root}/v1/tiles/{z}/{x}/{y}`], minzoom: 0, maxzoom: MAX_ZOOM }
  }),
  route('GET /tiles/:z/:x/:y', ({ params }) => {
    const [z, x, y] = [params.z, params.x, params.y].map(Number) as [number, number, number]
    const across = 2 ** z
    if (![z, x, y].every(Number.isInteger) || z < 0 || z > MAX_ZOOM || x < 0 || y < 0 || x >= across || y >= across)
      throw new Failure(404, 'not_found')
    return fileReply(tile(z, x, y), 'application/x-protobuf')
  }),
]
