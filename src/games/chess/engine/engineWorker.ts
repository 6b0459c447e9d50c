import type { EngineRequest } from './engineMessages'
import { handleEngineMessage } from './handleEngineMessage'
import { Searcher } from './searcher'

/** Keeps what it has found from one request to the next. */
const sharedSearcher = new Searcher(19)

self.onmessage = ({ data }: MessageEvent<EngineRequest>) => handleEngineMessage(sharedSearcher, data, (reply) => self.postMessage(reply))
