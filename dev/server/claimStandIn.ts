import { buildSettings } from '#/lib/buildSettings'

/** Gives a test's page a stand-in that no other page shares, and the means to script it. */
export function claimStandIn() {
  const root = `${location.origin}/stand-in/${crypto.randomUUID()}`
  buildSettings.apiRoot = `${root}/v1`
  buildSettings.realtimeOrigin = root
  const post = (path: string, body: object = {}) =>
    fetch(`${root}/v1/${path}`, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) })
  return { post, script: (what: string, body?: object) => post(`dev/${what}`, body) }
}
