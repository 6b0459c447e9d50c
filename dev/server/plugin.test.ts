import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer } from 'vite'
import { expect, onTestFinished, test } from 'vitest'
import { standInServer } from './plugin'

test('users and tokens survive code changes and restarts, until a fresh town is requested', async () => {
  const root = mkdtempSync(join(tmpdir(), 'kivora-'))
  onTestFinished(() => rmSync(root, { recursive: true, force: true }))
  const startServer = async () => {
    const server = await createServer({
      configFile: false,
      root,
      logLevel: 'silent',
      plugins: [standInServer()],
      server: { port: 0, host: '127.0.0.1' },
    })
    await server.listen()
    const { port } = server.httpServer!.address() as { port: number }
    return { server, api: `http://127.0.0.1:${port}/v1` }
  }
  const first = await startServer()
  const guest = await fetch(`${first.api}/auth/guest`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: '{"device_id":"phone"}',
  })
  const { token, user } = await guest.json()
  const whoIs = async (api: string) => {
    const reply = await fetch(`${api}/me`, { headers: { Authorization: `Bearer ${token}` } })
    return reply.ok ? (await reply.json()).user.id : reply.status
  }
  expect(await whoIs(first.api)).toBe(user.id)

  // Emitted by hand, so no file is touched. The path must lie in the plugin's folder and not end
  // in `.test.ts`, or `reloadIfChanged` returns early.
  first.server.watcher.emit('all', 'change', join(import.meta.dirname, 'routes/posts.ts'))
  expect(await whoIs(first.api)).toBe(user.id)

  await first.server.close()
  const next = await startServer()
  expect(await whoIs(next.api)).toBe(user.id)

  await fetch(`${next.api}/dev/fresh`, { method: 'POST' })
  expect(await whoIs(next.api)).toBe(401)
  await next.server.close()
})
