import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { createConversationWith, fetchMessagesPage } from '#/messages/store/chatApi'
import { refreshThreads } from '#/messages/store/list/sync'
import { postTextMessage } from '#/messages/store/send/postMessage'
import { ThreadRoute } from '#/messages/thread/ThreadRoute'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { AdOverlayHost } from './AdOverlayHost'
import { loadAdsConfig } from './adsConfigStore'
import '#/ui/theme.css'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  return installShell(phonePlugins())
})

test('after the daily limit of new conversations, the user can start one more by watching a video', async () => {
  setLocale('en')
  await page.viewport(390, 760)
  shell.reply('AdiveryAds', 'preload', { answer: { ready: true } })
  shell.reply('AdiveryAds', 'play', { answer: { completed: true } })
  const standIn = claimStandIn()
  const others: number[] = []
  for (let k = 0; k < 6; k++) others.push(Number(await standIn.signIn()))
  const me = Number(await standIn.signIn())
  await loadAdsConfig()
  const [last, ...known] = others
  for (const other of known) {
    const { conversation } = await createConversationWith(other)
    await postTextMessage({ threadId: conversation.id, clientId: `to-${other}` }, 'Hello')
  }
  const { conversation, cap } = await createConversationWith(last!)
  expect(cap).toMatchObject({ cap: 5, left: 0 })
  const refused = postTextMessage({ threadId: conversation.id, clientId: 'early' }, 'Too early')
  await expect(refused).rejects.toMatchObject({ status: 429, code: 'chat_cap' })

  const { openThreadWith } = await import('#/messages/store/openThreadWith')
  await refreshThreads()
  await openThreadWith(last!)
  await render(
    <MemoryRouter>
      <div style={{ position: 'fixed', inset: 0 }}>
        <ThreadRoute id={conversation.id} />
      </div>
      <AdOverlayHost />
    </MemoryRouter>,
  )
  await standIn.script('trouble', { on: 'GET /conversations', status: 403, times: 2 })
  await page.getByRole('button', { name: 'Watch a video for one more' }).click()
  // Nothing is known of the new limit yet.
  await vi.waitFor(() => expect(currentAlert()).toMatchObject({ id: 'msg.cap' }))
  await refreshThreads()
  await expect.element(page.getByText(/up to 1 more/)).toBeVisible()

  await userEvent.fill(page.getByRole('textbox'), 'Now it goes out')
  await page.getByRole('button', { name: 'Send', exact: true }).click()
  await vi.waitFor(async () => {
    const { messages } = await fetchMessagesPage(conversation.id, me, null)
    expect(messages.map(({ text }) => text)).toEqual(['Now it goes out'])
  })
})
