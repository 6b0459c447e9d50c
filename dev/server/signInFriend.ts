import { buildSettings } from '#/core/build/buildSettings'

/** Signs in another user on another phone. Returns a function that sends their requests: with `json` a POST, otherwise a GET. */
export async function signInFriend() {
  const headers: Record<string, string> = { 'Content-Type': 'application/json' }
  const request = async (path: string, json?: object) => {
    const options = json && { method: 'POST', body: JSON.stringify(json) }
    const reply = await fetch(buildSettings.apiRoot + path, { headers, ...options })
    return reply.status === 204 ? null : reply.json()
  }
  const { token } = await request('/auth/guest', { device_id: crypto.randomUUID() })
  headers.Authorization = `Bearer ${token}`
  return request
}
