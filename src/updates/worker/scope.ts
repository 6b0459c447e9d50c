// Types of the service worker's environment, as far as it is used. TypeScript's own types for workers conflict with those for pages.

interface Lasting extends Event {
  waitUntil: (work: Promise<unknown>) => void
}

interface WorkerEvents {
  install: Lasting
  activate: Lasting
  fetch: Lasting & { request: Request; respondWith: (answer: Promise<Response>) => void }
  push: Lasting & { data: { json: () => unknown } | null }
  notificationclick: Lasting & { action: string; notification: Notification }
  pushsubscriptionchange: Lasting & { oldSubscription?: PushSubscription | null }
}

export interface OpenWindow {
  url: string
  focus: () => Promise<unknown>
  postMessage: (message: unknown) => void
}

interface WorkerScope {
  registration: ServiceWorkerRegistration
  clients: {
    claim: () => Promise<void>
    matchAll: (options: { type: 'window'; includeUncontrolled: boolean }) => Promise<OpenWindow[]>
    openWindow: (url: string) => Promise<unknown>
  }
  skipWaiting: () => Promise<void>
  addEventListener: <Name extends keyof WorkerEvents>(name: Name, listener: (event: WorkerEvents[Name]) => void) => void
}

export const worker = self as unknown as WorkerScope
