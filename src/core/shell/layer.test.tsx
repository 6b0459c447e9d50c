import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { create } from 'zustand'
import { setDoing, useSheetQueue } from '#/core/interruptions/turns'
import { setLocale } from '#/ui/i18n/locale'
import { LayerFrame, layerAtOnce, when } from './layer'
import { layerWhenFree } from './layerWhenFree'

/** A sheet whose code fails to load at the first opening, in all attempts. */
async function openLost() {
  setLocale('en')
  const useSheet = create(() => ({ open: true }))
  let arrives = false
  const load = async () => {
    if (!arrives) throw new Error('lost on the way')
    return () => <h1>Sheet</h1>
  }
  const line = layerAtOnce(
    load,
    when(useSheet, ({ open }) => open),
  )
  const page = await render(<LayerFrame line={line} active />)
  return { ...page, useSheet, arrive: () => (arrives = true) }
}

test('a sheet that failed to load and was closed loads when the user opens it again', async () => {
  const { getByRole, useSheet, arrive } = await openLost()
  await expect.element(getByRole('alert')).toBeVisible()
  await getByRole('button', { name: 'Close' }).click()
  await expect.element(getByRole('alert')).not.toBeInTheDocument()
  arrive()
  useSheet.setState({ open: true })
  await expect.element(getByRole('heading', { name: 'Sheet' })).toBeVisible()
})

test('a sheet that closed by itself shows no error, and loads again when it opens', async () => {
  const { getByRole, useSheet, arrive } = await openLost()
  await expect.element(getByRole('alert')).toBeVisible()
  useSheet.setState({ open: false })
  await expect.element(getByRole('alert')).not.toBeInTheDocument()
  arrive()
  useSheet.setState({ open: true })
  await expect.element(getByRole('heading', { name: 'Sheet' })).toBeVisible()
})

test('a sheet that opens after a response doesn’t cover a match, but a tap opens it at once', async () => {
  const useSheet = create(() => ({ open: false }))
  const gate = when(useSheet, ({ open }) => open)
  const body = (name: string) => async () => () => useSheet().open && <h1>{name}</h1>
  const lines = [layerWhenFree(body('Late'), gate), layerAtOnce(body('Urgent'), gate)]
  const { getByRole } = await render(
    <>
      {lines.map((line, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
        <LayerFrame key={k} line={line} active />
      ))}
      <button type="button" onClick={() => useSheet.setState({ open: true })}>
        Open
      </button>
    </>,
  )
  const late = getByRole('heading', { name: 'Late' })
  setDoing('play')
  useSheet.setState({ open: true })
  await expect.element(getByRole('heading', { name: 'Urgent' })).toBeVisible()
  expect(late.query()).toBeNull()
  setDoing('browse')
  await expect.element(late).toBeVisible()

  useSheet.setState({ open: false })
  await expect.element(late).not.toBeInTheDocument()
  setDoing('play')
  useSheet.setState({ open: true })
  await expect.poll(() => useSheetQueue.getState().wants).toContain('late')
  // It still waits, so the tap changes nothing in the store.
  await getByRole('button', { name: 'Open' }).click()
  await expect.element(late).toBeVisible()
  setDoing('browse')
})
