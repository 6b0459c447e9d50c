import { expect, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { ensureAssets } from '#/updates/assetWorker'
import { useArt } from './useArt'

vi.mock('#/updates/assetWorker', () => ({ ensureAssets: vi.fn(async () => true) }))

test('a picture whose download failed is shown when the network returns', async () => {
  vi.mocked(ensureAssets).mockResolvedValueOnce(false)
  const { result } = await renderHook(() => useArt('/board.webp'))
  expect(result.current).toBe('/board.webp')
  await vi.waitFor(() => {
    dispatchEvent(new Event('online'))
    expect(result.current).toBe('/board.webp?late')
  })
})
