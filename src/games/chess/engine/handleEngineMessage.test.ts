/*
 * Tests the message handler without a worker, collecting its replies in an array. The first test
 * reads them right after the calls, so these requests must be answered synchronously. A review
 * with moves continues later, which gives another request the chance to cancel it.
 */
import { expect, test, vi } from 'vitest'
import { START_FEN } from '../rules/board'
import type { EngineReply, EngineRequest } from './engineMessages'
import { handleEngineMessage } from './handleEngineMessage'
import { Searcher } from './searcher'

const searcher = new Searcher(16)

// The refused positions are unreadable, lack a black king, have two white kings, or leave Black in
// check with White to move. The same check with Black to move is legal. null stands for a reply of
// the request's own kind.
test.each([
  ['no position', 'refused'],
  ['8/8/8/8/8/8/8/4K3 w - - 0 1', 'refused'],
  ['4k3/8/8/8/8/8/8/K3K3 w - - 0 1', 'refused'],
  ['4k3/8/8/8/8/8/8/K3R3 w - - 0 1', 'refused'],
  ['4k3/8/8/8/8/8/8/K3R3 b - - 0 1', null],
  [START_FEN, null],
])('requests with the starting position "%s" get the response %s', (start, answer) => {
  const replies: EngineReply[] = []
  const requests: EngineRequest[] = [
    { id: 1, kind: 'move', start, moves: [], level: 1 },
    { id: 2, kind: 'hint', start, moves: [], ms: 10 },
    { id: 3, kind: 'review', start, moves: [], ms: 10 },
  ]
  for (const request of requests) handleEngineMessage(searcher, request, (reply) => replies.push(reply))
  expect(replies.map(({ id, kind }) => [id, kind])).toEqual(requests.map(({ id, kind }) => [id, answer ?? kind]))
})

test.each<[string, EngineRequest]>([
  ['a newer request', { id: 2, kind: 'review', start: START_FEN, moves: ['e2e4'], ms: 5 }],
  ['a request to stop', { id: 2, kind: 'drop' }],
])('%s cancels a review, whose request is refused, and the engine is free', async (_, next) => {
  const replies: EngineReply[] = []
  const sendRequest = (request: EngineRequest) => handleEngineMessage(searcher, request, (reply) => replies.push(reply))
  sendRequest({ id: 1, kind: 'review', start: START_FEN, moves: ['d2d4', 'd7d5', 'c2c4', 'e7e6'], ms: 5 })
  sendRequest(next)
  const finalReplies = () => replies.filter(({ kind }) => kind !== 'progress').map(({ id, kind }) => `${id} ${kind}`)
  // A request to stop gets no reply of its own.
  await vi.waitFor(() => expect(finalReplies()).toEqual(next.kind === 'drop' ? ['1 refused'] : ['1 refused', '2 review']))
  // The cancelled review has reported one of its four moves and must stay silent about the others.
  expect(replies.filter(({ id, kind }) => id === 1 && kind === 'progress')).toHaveLength(1)
})
