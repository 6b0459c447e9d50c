interface ListenerHandle {
  remove: () => unknown
}

/** The common interface of plugins with events. Some return the handle synchronously, others as a promise. */
export interface PluginEvents {
  addListener: (event: string, listener: (data: never) => void) => ListenerHandle | Promise<ListenerHandle>
}

/** Listens to a plugin's event. Returns a function that stops this, which also works before the plugin has returned its handle. */
export function onPluginEvent<Data>(plugin: PluginEvents | null, event: string, listener: (data: Data) => void): () => void {
  if (!plugin) return () => {}
  let ended = false
  const handle = (async () => plugin.addListener(event, (data: Data) => !ended && listener(data)))()
  handle.catch(() => {})
  return () => {
    ended = true
    handle.then((granted) => granted.remove()).catch(() => {})
  }
}
