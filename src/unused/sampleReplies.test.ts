/*
 * Plays each sample person's English reply into the real message store, and checks that it arrives
 * and marks the user's message as seen.
 */
import { expect, test } from 'vitest'
import { samplePeople } from '#/people/samplePeople'
import { giveLocalStorage } from '../../dev/localStorage'
import { DEMO_REPLIES } from './sampleReplies'

giveLocalStorage()

test('every sample person has a reply, which also marks the user’s message as read', async () => {
  // Imported here because static imports would run before `giveLocalStorage()`.
  const [{ useMessages }, { toThread }] = await Promise.all([import('#/messages/store/messagesStore'), import('#/messages/records')])
  const { hydrate, receive } = useMessages.getState()
  const thread = toThread({ id: 7, with: { id: 1 } as never, muted: false, archived: false, unread: 0 }, [])!
  const hello = { id: '5', mine: true, text: 'Hi', at: 1 }
  for (const { id } of samplePeople()) {
    // Starts each round with a single unread message, so no earlier reply can affect the result.
    hydrate([{ ...thread, messages: [hello] }])
    receive(thread.id, DEMO_REPLIES[id]!.en)
    expect(useMessages.getState().threads[0]!.messages).toMatchObject([{ seen: true }, { mine: false, text: DEMO_REPLIES[id]!.en }])
  }
})
