/** A random UUID, or an equivalent id if the web view is too old to create one. */
export const newId = (): string =>
  crypto.randomUUID?.() ??
  `${Date.now().toString(36)}-${Array.from({ length: 10 }, () => Math.floor(Math.random() * 36).toString(36)).join('')}`
