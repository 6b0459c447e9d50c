/** What a plugin does when it is called. */
export interface Reply {
  /** In the page itself it may be a function of the call's options. */
  answer?: unknown
  /** The message with which the call fails. */
  error?: string
  /** In ms. */
  delay?: number
  /** Events that follow the call, each some ms after the one before. */
  emits?: { event: string; data?: unknown; after?: number }[]
}

/** The shell's plugins by name, with the calls that each knows. */
export type Plugins = Record<string, Record<string, Reply>>

export interface Shell {
  /** Every call that the app made, oldest first. Those of the boot interface stand under `KVBoot`. */
  calls: { plugin: string; method: string; options?: unknown }[]
  /** Changes what later calls get. */
  reply: (plugin: string, method: string, reply: Reply) => void
  remove: (plugin: string) => void
  emit: (plugin: string, event: string, data?: unknown) => void
  /** How many listeners the app holds for an event. */
  listening: (plugin: string, event: string) => number
}

declare global {
  interface Window {
    kvShell: Shell
  }
}

/**
 * Gives the page a native shell, or a browser some of its plugins. It must run before the app's first module, and refers to nothing outside
 * itself, so that a browser driver can send it into a page.
 */
export function installShell(plugins: Plugins, isNative = true): Shell {
  const calls: Shell['calls'] = []
  const listeners: { plugin: string; event: string; listener: (data: unknown) => void }[] = []
  const registry: Record<string, object> = {}

  const wait = (ms = 0) => new Promise((resolve) => (ms ? setTimeout(resolve, ms) : resolve(null)))

  function emit(plugin: string, event: string, data: unknown = {}): void {
    for (const one of [...listeners]) if (one.plugin === plugin && one.event === event) one.listener(data)
  }

  async function call(plugin: string, method: string, options?: unknown): Promise<unknown> {
    calls.push({ plugin, method, options })
    const { answer, error, delay, emits = [] } = plugins[plugin]?.[method] ?? { error: `${plugin}.${method}() is not implemented` }
    await wait(delay)
    if (error) throw new Error(error)
    void (async () => {
      for (const { event, data, after } of emits) {
        await wait(after)
        emit(plugin, event, data)
      }
    })()
    return typeof answer === 'function' ? answer(options ?? {}) : answer
  }

  async function addListener(plugin: string, event: string, listener: (data: unknown) => void) {
    const entry = { plugin, event, listener }
    listeners.push(entry)
    await wait(plugins[plugin]?.addListener?.delay)
    return {
      remove: async () => {
        const at = listeners.indexOf(entry)
        if (at >= 0) listeners.splice(at, 1)
      },
    }
  }

  for (const [plugin, methods] of Object.entries(plugins)) {
    const object: Record<string, unknown> = {
      addListener: (event: string, listener: (data: unknown) => void) => addListener(plugin, event, listener),
    }
    for (const method of Object.keys(methods)) object[method] ??= (options?: unknown) => call(plugin, method, options)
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
    listening: (plugin, event) => listeners.filter((one) => one.plugin === plugin && one.event === event).length,
  }

  Object.assign(globalThis, {
    kvShell: shell,
    Capacitor: {
      isNativePlatform: () => isNative,
      getPlatform: () => (isNative ? 'android' : 'web'),
      isPluginAvailable: (name: string) => name in registry,
      Plugins: registry,
    },
    // Unlike a plugin, the boot interface answers at once.
    KVBoot: {
      ready: () => void calls.push({ plugin: 'KVBoot', method: 'ready' }),
      setChromeColor: (color: string) => void calls.push({ plugin: 'KVBoot', method: 'setChromeColor', options: color }),
      pendingActions: () => plugins.KVBoot?.pendingActions?.answer ?? '[]',
    },
  })
  return shell
}
