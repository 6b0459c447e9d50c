/** A plugin's behaviour when a method is called. */
export interface Reply {
  /** In the page, this can also be a function of the call's options. */
  answer?: unknown
  /** The error message of a failing call. */
  error?: string
  /** In ms. */
  delay?: number
  /**
   * Events that follow the call, each some ms after the previous one. Those of `addListener` have started the app, such as a tap on a
   * notification.
   */
  emits?: { event: string; data?: unknown; after?: number }[]
}

/** The shell's plugins by name, each with its methods. */
export type Plugins = Record<string, Record<string, Reply>>

export interface Shell {
  /** All calls by the app, oldest first. Calls of the boot interface are listed under `KVBoot`. */
  calls: { plugin: string; method: string; options?: unknown }[]
  /** Changes the response to later calls. */
  reply: (plugin: string, method: string, reply: Reply) => void
  remove: (plugin: string) => void
  emit: (plugin: string, event: string, data?: unknown) => void
  /** Number of the app's listeners for an event. */
  listening: (plugin: string, event: string) => number
}

declare global {
  interface Window {
    kvShell: Shell
  }
}

/**
 * Gives the page a native shell, or some of its plugins. It must run before the app's first module, and uses nothing outside itself, so
 * that a test can inject it into a page.
 */
export function installShell(plugins: Plugins, isNative = true): Shell {
  const calls: Shell['calls'] = []
  const listeners: { plugin: string; event: string; listener: (data: unknown) => void }[] = []
  const registry: Record<string, object> = {}

  /** The camera call for whose result the phone waits. Android may end the app meanwhile. */
  const CHOOSING = 'shell.choosing'
  const storage: Storage | undefined = globalThis.localStorage

  /** What Android hands over at each start, also after it has ended the app: the tap or link that had started it, and a photo taken since. */
  function readStart(): { plugin: string; event: string; data?: unknown }[] {
    const method = storage?.getItem(CHOOSING)
    storage?.removeItem(CHOOSING)
    const [entry] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
    if (entry?.type === 'reload') return []
    const link = plugins.App?.getLaunchUrl?.answer
    return [
      ...Object.entries(plugins).flatMap(([plugin, { addListener }]) => (addListener?.emits ?? []).map((start) => ({ plugin, ...start }))),
      ...(link ? [{ plugin: 'App', event: 'appUrlOpen', data: link }] : []),
      ...(method ? [{ plugin: 'App', event: 'appRestoredResult', data: restoredResult(method) }] : []),
    ]
  }
  const restoredResult = (methodName: string) => {
    const { answer, error } = plugins.Camera?.[methodName] ?? {}
    return { pluginId: 'Camera', methodName, success: !error, ...(error ? { error: { message: error } } : { data: answer }) }
  }

  const waitMs = (ms = 0) => new Promise((resolve) => (ms ? setTimeout(resolve, ms) : resolve(null)))

  function emit(plugin: string, event: string, data: unknown = {}): void {
    for (const entry of [...listeners]) if (entry.plugin === plugin && entry.event === event) entry.listener(data)
  }

  async function callPlugin(plugin: string, method: string, options?: unknown): Promise<unknown> {
    calls.push({ plugin, method, options })
    const { answer, error, delay, emits = [] } = plugins[plugin]?.[method] ?? { error: `${plugin}.${method}() is not implemented` }
    if (plugin === 'Camera' && !/Permissions$/.test(method)) storage?.setItem(CHOOSING, method)
    await waitMs(delay)
    if (plugin === 'Camera') storage?.removeItem(CHOOSING)
    if (error) throw new Error(error)
    void (async () => {
      for (const { event, data, after } of emits) {
        await waitMs(after)
        emit(plugin, event, data)
      }
    })()
    return typeof answer === 'function' ? answer(options ?? {}) : answer
  }

  async function addListener(plugin: string, event: string, listener: (data: unknown) => void) {
    const entry = { plugin, event, listener }
    listeners.push(entry)
    await waitMs(plugins[plugin]?.addListener?.delay)
    const isMeant = (start: (typeof starts)[number]) => start.plugin === plugin && start.event === event
    const own = starts.filter(isMeant)
    starts = starts.filter((start) => !isMeant(start))
    for (const { data } of own) listener(data)
    return {
      remove: async () => {
        const at = listeners.indexOf(entry)
        if (at >= 0) listeners.splice(at, 1)
      },
    }
  }

  let starts = readStart()
  for (const [plugin, methods] of Object.entries(plugins)) {
    const object: Record<string, unknown> = {
      addListener: (event: string, listener: (data: unknown) => void) => addListener(plugin, event, listener),
    }
    for (const method of Object.keys(methods)) object[method] ??= (options?: unknown) => callPlugin(plugin, method, options)
    registry[plugin] = object
  }

  const shell: Shell = {
    calls,
    reply: (plugin, method, reply) => {
      plugins[plugin] = { ...plugins[plugin], [method]: reply }
    },
    remove: (plugin) => {
      delete registry[plugin]
    },
    emit,
    listening: (plugin, event) => listeners.filter((entry) => entry.plugin === plugin && entry.event === event).length,
  }

  Object.assign(globalThis, {
    kvShell: shell,
    Capacitor: {
      isNativePlatform: () => isNative,
      getPlatform: () => (isNative ? 'android' : 'web'),
      isPluginAvailable: (name: string) => name in registry,
      Plugins: registry,
    },
    // Unlike a plugin, the boot interface is synchronous.
    KVBoot: {
      ready: () => void calls.push({ plugin: 'KVBoot', method: 'ready' }),
      setChromeColor: (color: string) => void calls.push({ plugin: 'KVBoot', method: 'setChromeColor', options: color }),
      pendingActions: () => plugins.KVBoot?.pendingActions?.answer ?? '[]',
    },
  })
  return shell
}
