import { MemoryRouter, useLocation } from 'react-router'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { useNavigate } from './useNavigate'

const returned: ReturnType<typeof useNavigate>[] = []
function Caller() {
  returned.push(useNavigate())
  return null
}

let at: ReturnType<typeof useLocation>
function Follower() {
  'use no memo' // It assigns variables of the test.
  at = useLocation()
  return null
}

test('opens addresses of the app without rendering its component again', async () => {
  await render(
    <MemoryRouter>
      <Caller />
      <Follower />
    </MemoryRouter>,
  )
  const renders = returned.length
  const navigate = returned.at(-1)!
  void navigate('/shop?g=ludo', { state: 7 })
  await expect.poll(() => at).toMatchObject({ pathname: '/shop', search: '?g=ludo', state: 7 })
  void navigate('/me', { replace: true })
  await expect.poll(() => at).toMatchObject({ pathname: '/me', search: '', state: null })
  void navigate(-1)
  await expect.poll(() => at.pathname).toBe('/')
  expect(returned).toHaveLength(renders)
})
