/**
 * Turns a path into a short analytics name, with special cases before the general rule:
 * `/post/12/edit` gives `post.edit`, `/settings/privacy/blocked` gives `settings.privacy`, `/`
 * gives `around`, and an unlisted first part stands alone.
 */
const NESTED = new Set(['auth', 'game', 'me', 'settings', 'ludo', 'football'])

/** A path's short screen name for analytics. */
export function screenName(path: string): string {
  const [first, second, third] = path.split('/').filter(Boolean)
  let name = first ?? 'around'
  if (first === 'u') name = 'profile'
  else if (first === 'post') name = second === 'new' ? 'post.new' : third === 'edit' ? 'post.edit' : 'post'
  else if (first === 'cup' && second) name = 'cup.detail'
  else if (first === 'messages' && second) name = 'messages.thread'
  else if (first && second && NESTED.has(first)) name = `${first}.${second}`
  return name.slice(0, 40)
}
