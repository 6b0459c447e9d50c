import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { create } from 'zustand'
import { setLocale } from '#/core/i18n/locale'
import { LayerFrame, layer, openWhen } from './layer'

/** A sheet whose code fails to load at the first opening, in all attempts. */
async function openLost() {
  setLocale('en')
  const useSheet = create(() => ({ open: true }))
  let arrives = false
  const load = async () => {
    if (!arrives) throw new Error('lost on the way')
    return () => <h1>Sheet</h1>
  }
  const sheet = layer(
    load,
    openWhen(useSheet, ({ open }) => open),
  )
  const page = await render(<LayerFrame layer={sheet} active />)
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
