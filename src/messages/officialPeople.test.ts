import { expect, onTestFinished, test } from 'vitest'
import { setLocale } from '#/core/i18n/locale'
import { giveLocalStorage } from '../../dev/localStorage'

giveLocalStorage()

test('the app’s own senders are named in the current language, but a name that the server has chosen stays', async () => {
  const [{ useMessages }, { setMessages }, { toThread }] = await Promise.all([
    import('./store/messagesStore'),
    import('./store/setMessages.testing'),
    import('./records'),
  ])
  const chat = { kind: 'support', muted: false, archived: false, unread: 0 } as const
  const named = { id: 1, name: 'Night shift' }
  setMessages({ threads: [toThread({ ...chat, id: 1 }, [])!, toThread({ ...chat, id: 2, with: named }, [])!] })
  const names = () => useMessages.getState().threads.map(({ person }) => person.name)
  expect(names()).toEqual(['پشتیبانی کیورا', 'Night shift'])
  onTestFinished(() => setLocale('fa'))
  setLocale('en')
  expect(names()).toEqual(['Kivora Support', 'Night shift'])
})
