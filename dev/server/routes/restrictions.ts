import { type Call, Failure, type Route } from '../route'
import { chatById } from './chats'
import { openSanctions } from './standing'

type Scope = string | ((call: Call) => string[] | Promise<string[]>)

const fieldOf = async (call: Call, name: string) =>
  call.headers['content-type']?.startsWith('multipart/') ? (await call.form()).get(name) : call.body[name]

async function messageScopes(call: Call): Promise<string[]> {
  const isNew = !chatById(call.world, Number(call.params.id))?.messages.length
  const isMedia = ['photo', 'video'].includes(String(await fieldOf(call, 'kind')))
  return ['message', ...(isNew ? ['message_new'] : []), ...(isMedia ? ['media'] : [])]
}

/** Which restrictions forbid a request. */
const FORBIDDEN: [scope: Scope, ...routes: string[]][] = [
  [() => ['post', 'media'], 'POST /posts', 'POST /posts/:id/edit'],
  ['comment', 'POST /comments'],
  [messageScopes, 'POST /conversations/:id/messages'],
  ['gift', 'POST /users/:id/gift'],
  ['support', 'POST /me/tickets', 'POST /me/tickets/:id/reply'],
  [({ body }) => ['profile_edit', ...Object.keys(body).filter((name) => name === 'name' || name === 'bio')], 'PATCH /me/profile'],
  ['profile_edit', 'PUT /me/place', 'POST /me/photos', 'DELETE /me/photos/:id', 'PUT /me/photos/order', 'POST /me/photos/:id/avatar'],
  ['game', 'POST /games/rooms', 'POST /games/rooms/:id/join', 'POST /games/invites', 'POST /games/invites/:id/accept'],
  [() => ['game', 'ranked'], ...['chess', 'football', 'nard', 'quiz', 'yahtzee'].map((game) => `POST /games/${game}/queue`)],
]
const scopes = new Map(FORBIDDEN.flatMap(([scope, ...places]) => places.map((place) => [place, scope] as const)))

/** Requests that a full restriction still allows: signing in and out, appealing, answering notices, leaving, and reports from the app. */
const ALWAYS_FREE =
  /^\/(auth|broadcasting|app|crash|stills)\b|^\/me\/(appeals|notices|consents|install|presence|delete)\b|\/(leave|decline)$/

async function scopesOf(call: Call, { method, pattern }: Route): Promise<string[]> {
  if (method === 'GET' || ALWAYS_FREE.test(pattern)) return []
  const scope = scopes.get(`${method} ${pattern}`) ?? []
  return ['all', ...(typeof scope === 'function' ? await scope(call) : [scope].flat())]
}

/** Refuses what a restricted account may not do. */
export const refuseRestricted = (routes: Route[]): Route[] =>
  routes.map((original) => ({
    ...original,
    async run(call) {
      const user = call.world.userOf(call.token)
      const open = user ? openSanctions(call.world, user) : []
      const forbidden = open.length ? await scopesOf(call, original) : []
      const sanction = open.find(({ scope }) => forbidden.includes(scope))
      if (!sanction) return original.run(call)
      const { id, scope, reason, endsAt } = sanction
      throw new Failure(403, 'sanctioned', { sanction_id: id, scope, reason, until: endsAt })
    },
  }))
