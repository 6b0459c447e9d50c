interface ListenerHandle {
  remove: () => unknown
}

/** What every plugin with events offers. The handle comes at once or later, depending on the plugin. */
export interface PluginEvents {
  addListener: (event: string, listener: (data: never) => void) => ListenerHandle | Promise<ListenerHandle>
}

/** Listens to a plugin's event. Gives the function that ends it, which also works before the plugin has granted the listener. */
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
