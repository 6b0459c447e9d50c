import type { EngineRequest } from './engineMessages'
import { handleEngineMessage } from './handleEngineMessage'
import { Searcher } from './searcher'

/** Shared by all requests, so that they reuse earlier results. */
const sharedSearcher = new Searcher(19)

self.onmessage = ({ data }: MessageEvent<EngineRequest>) => handleEngineMessage(sharedSearcher, data, (reply) => self.postMessage(reply))
