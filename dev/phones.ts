import { AsyncLocalStorage } from 'node:async_hooks'
import { EvaluatedModules } from 'vite/module-runner'
import { vi } from 'vitest'
import { WebSocket as Socket } from 'ws'
import { FOREIGN_PAGE, type Host, hostOf, type Outage } from './hosts'
import { type Databases, databasesIn, keyRanges } from './phoneDatabases'

/** The part of Vitest's module loader that remembers modules. */
interface Loaded {
  evaluatedModules: EvaluatedModules
  concurrentModuleNodePromises: Map<string, unknown>
}

/** What stays when the app restarts, besides its storage. */
interface Device {
  databases: Databases
  /** How far the clock is ahead, in ms. */
  ahead: number
  /** How long each response takes, in ms. */
  lag: number
}

/** One run of the app on one phone. After it was killed, it has no effect. */
interface Run {
  device: Device
  /** The app's modules. Each run has its own, including those that the app imports later. */
  modules: Loaded
  intervals: Set<NodeJS.Timeout>
  disk: Map<string, string>
  databases: ReturnType<typeof databasesIn>
  page: EventTarget
  /** The user is in another app. */
  isHidden: boolean
  onLine: boolean
  isDead: boolean
  /** Number of requests without a response. */
  asking: number
  /** Number of responses still to be lost on their way back. */
  losing: number
  /** How long the next requests take to the server and back, in ms. */
  lags: [there: number, back: number][]
  /** Serves all requests until one of them has waited in vain. */
  connection: { isSilent: boolean }
  /** Hosts that fail on this phone. */
  outages: Map<Host | undefined, Outage>
  /** Nothing longer than before can be stored. */
  isFull: boolean
  sockets: Set<Socket>
}

/** The phone on which the current code runs. */
const here = new AsyncLocalStorage<Run>()
const currentRun = () => here.getStore()!
const never = new Promise<never>(() => {})
/** The runs that weren't killed. */
const runs = new Set<Run>()
const isLoading = ({ concurrentModuleNodePromises }: Loaded) => concurrentModuleNodePromises.size > 0
/** Whether any app waits for a response or for code. An app without a phone counts only while it loads code. */
export const arePhonesWaiting = () => isLoading(loader) || [...runs].some(({ asking, modules }) => asking > 0 || isLoading(modules))

/** Like a browser's socket, it throws nowhere when an error has no listener, such as a connection closed while it opens. */
export class QuietSocket extends Socket {
  constructor(address: string) {
    super(address)
    this.on('error', () => {})
  }
}

const loader = (globalThis as unknown as { __vitest_mocker__: { moduleRunner: Loaded } }).__vitest_mocker__.moduleRunner
const shared: Loaded = { evaluatedModules: loader.evaluatedModules, concurrentModuleNodePromises: new Map() }
let latest = shared

/** Takes over the source texts from the previous run, which saves most of the loading time. */
function newModules(): Loaded {
  const evaluatedModules = new EvaluatedModules()
  for (const [url, { id, meta }] of latest.evaluatedModules.urlToIdModuleMap) evaluatedModules.ensureModule(id, url).meta = meta
  latest = { evaluatedModules, concurrentModuleNodePromises: new Map() }
  return latest
}

function giveOwnModules(): void {
  for (const name of ['evaluatedModules', 'concurrentModuleNodePromises'] as const)
    Object.defineProperty(loader, name, { configurable: true, get: () => (currentRun()?.modules ?? shared)[name] })
}

/**
 * Each phone has its own clock. Its intervals end with its run. Timeouts don't, because a test may wait for one. Call this again after faking
 * the timers.
 */
export function giveOwnTimers(): void {
  const { setTimeout, setInterval } = globalThis
  const { now } = Date
  Date.now = () => now() + (currentRun()?.device.ahead ?? 0)
  // Binds the work to its phone, because faked timers run it on whichever phone advances the time. A killed app starts nothing new.
  const bindToPhone = (work: () => void) => (currentRun()?.isDead ? () => {} : AsyncLocalStorage.bind(work))
  const setOwnTimeout = (work: () => void, ...rest: []) => setTimeout(bindToPhone(work), ...rest)
  const setOwnInterval = (work: () => void, ...rest: []) => {
    const interval = setInterval(bindToPhone(work), ...rest)
    currentRun()?.intervals.add(interval)
    return interval
  }
  // Vitest needs the properties of faked timers to restore the real ones.
  Object.assign(globalThis, {
    setTimeout: Object.assign(setOwnTimeout, setTimeout),
    setInterval: Object.assign(setOwnInterval, setInterval),
  })
}

/** Without a time, it waits until the request is aborted. */
const waitFor = (ms?: number, signal?: AbortSignal | null) =>
  new Promise<void>((resolve, reject) => {
    if (ms !== undefined) setTimeout(resolve, ms)
    signal?.addEventListener('abort', () => reject(signal.reason))
  })

/**
 * Runs the app several times in one Node process, each time on a phone with its own modules, storage, page and network. Why not
 * `vi.resetModules`: what a phone imports later would belong to all phones.
 */
export function givePhones() {
  giveOwnModules()
  giveOwnTimers()
  const storage = {
    getItem: (key: string) => currentRun().disk.get(key) ?? null,
    setItem: (key: string, value: string) => {
      const { isDead, isFull, disk } = currentRun()
      if (isFull && value.length > (disk.get(key)?.length ?? 0)) throw new DOMException('full', 'QuotaExceededError')
      if (!isDead) disk.set(key, value)
    },
    removeItem: (key: string) => void (currentRun().isDead || currentRun().disk.delete(key)),
  }
  const page = {
    addEventListener: (name: string, listener: EventListener) => currentRun().page.addEventListener(name, listener),
    removeEventListener: (name: string, listener: EventListener) => currentRun().page.removeEventListener(name, listener),
  }
  vi.stubGlobal(
    'localStorage',
    new Proxy(storage, {
      ownKeys: () => [...currentRun().disk.keys()],
      getOwnPropertyDescriptor: (_, key) => ({ value: currentRun().disk.get(String(key)), configurable: true, enumerable: true }),
    }),
  )
  vi.stubGlobal('document', {
    ...page,
    documentElement: { lang: 'en', dataset: {} },
    get hidden() {
      return currentRun()?.isHidden ?? false
    },
  })
  vi.stubGlobal('getComputedStyle', () => ({ getPropertyValue: () => '' }))
  vi.stubGlobal('addEventListener', page.addEventListener)
  vi.stubGlobal('removeEventListener', page.removeEventListener)
  vi.stubGlobal('navigator', {
    get onLine() {
      return currentRun().onLine
    },
  })
  vi.stubGlobal(
    'WebSocket',
    class extends QuietSocket {
      constructor(address: string) {
        const { onLine, isDead, outages, sockets } = currentRun()
        super(onLine && !isDead && !outages.has('socket') ? address : 'ws://127.0.0.1:1')
        if (!isDead) sockets.add(this)
      }
    },
  )
  vi.stubGlobal('XMLHttpRequest', Upload)
  const realFetch = fetch
  vi.stubGlobal('fetch', async (address: string, options?: RequestInit) => {
    const own = currentRun()
    if (own.isDead) return never
    const outage = own.outages.get(hostOf(address))
    if (outage === 'page') return new Response(FOREIGN_PAGE, { headers: { 'Content-Type': 'text/html' } })
    if (outage === 'hangs') await waitFor(undefined, options?.signal)
    if (!own.onLine || outage) throw new TypeError('fetch failed')
    const { connection } = own
    const waitIfSilent = async () => {
      if (!connection.isSilent) return
      await waitFor(undefined, options?.signal).finally(() => {
        if (own.connection === connection) own.connection = { isSilent: false }
      })
    }
    await waitIfSilent()
    const [there, back] = own.lags.shift() ?? [0, own.device.lag]
    if (there) await waitFor(there, options?.signal)
    own.asking++
    const reply = await realFetch(address, options).finally(() => own.asking--)
    if (back) await waitFor(back, options?.signal)
    await waitIfSilent()
    if (own.isDead) return never
    if (!own.onLine || (options?.method !== 'GET' && own.losing-- > 0)) throw new TypeError('fetch failed')
    return reply
  })
}

/** Gives each phone its own databases, which survive a restart. */
export function giveDatabases(): void {
  vi.stubGlobal('IDBKeyRange', keyRanges)
  Object.defineProperty(globalThis, 'indexedDB', { configurable: true, get: () => currentRun()?.databases })
}

/** Each phone, by its storage. */
const devices = new WeakMap<Run['disk'], Device>()

/** The part of XMLHttpRequest that uploads use. */
export class Upload {
  status = 0
  responseText = ''
  readonly upload: { onprogress?: (event: object) => void } = {}
  onload = () => {}
  onerror = () => {}
  onabort = () => {}
  onloadend = () => {}
  readonly #headers = new Headers()
  #place: [method: string, address: string] = ['POST', '']
  setRequestHeader = (name: string, value: string) => this.#headers.set(name, value)
  getResponseHeader = () => null
  readonly #stop = new AbortController()
  abort = () => this.#stop.abort()
  open(...place: [method: string, address: string]): void {
    this.#place = place
  }
  async send(body: FormData): Promise<void> {
    const [method, address] = this.#place
    // The whole request has left the phone, whatever becomes of the response.
    if (currentRun()?.onLine !== false) this.upload.onprogress?.({ lengthComputable: true, loaded: 1, total: 1 })
    try {
      const reply = await fetch(address, { method, headers: this.#headers, body, signal: this.#stop.signal })
      this.responseText = await reply.text()
      this.status = reply.status
      this.onload()
    } catch {
      if (this.#stop.signal.aborted) this.onabort()
      else this.onerror()
    }
    this.onloadend()
  }
}

/** A phone that is switched on, with the storage of an earlier run. */
export function startPhone(disk = new Map<string, string>()) {
  const device = devices.get(disk) ?? { databases: new Map(), ahead: 0, lag: 0 }
  const { databases } = device
  const own: Run = {
    device,
    modules: newModules(),
    intervals: new Set(),
    disk,
    databases: databasesIn(databases, () => own),
    page: new EventTarget(),
    isHidden: false,
    onLine: true,
    isDead: false,
    asking: 0,
    losing: 0,
    lags: [],
    connection: { isSilent: false },
    outages: new Map(),
    isFull: false,
    sockets: new Set(),
  }
  runs.add(own)
  const runOnPhone = <T>(work: () => T): T => here.run(own, work)
  const setHidden = (isHidden: boolean) => {
    own.isHidden = isHidden
    runOnPhone(() => own.page.dispatchEvent(new Event('visibilitychange')))
  }
  const endSockets = () => {
    for (const socket of own.sockets) socket.terminate()
  }
  return {
    disk,
    storedEntries: () => [...disk, ...[...databases].map(([name, table]): [string, string] => [name, JSON.stringify([...table])])],
    /** Runs app code on this phone. */
    runOnPhone,
    /** Stops the app at once. Returns what it stored. */
    kill: () => {
      own.isDead = true
      runs.delete(own)
      endSockets()
      for (const interval of own.intervals) clearInterval(interval)
      // Node remembers in which run a promise or timer was made, so the run must not keep the app in memory.
      Object.assign(own, { modules: { ...shared, evaluatedModules: new EvaluatedModules() }, page: new EventTarget() })
      own.intervals.clear()
      own.sockets.clear()
      const kept = new Map(disk)
      devices.set(kept, device)
      return kept
    },
    setOnLine: (onLine: boolean) => {
      own.onLine = onLine
      if (!onLine) endSockets()
      runOnPhone(() => own.page.dispatchEvent(new Event(onLine ? 'online' : 'offline')))
    },
    loseReply: (times = 1) => {
      own.losing = times
    },
    delayRequests: (...lags: Run['lags']) => {
      own.lags = lags
    },
    /** Each response takes this long from now on. For events, see `realtime.delayMs`. */
    slowDown: (ms: number) => {
      device.lag = ms
    },
    /** The user switches their VPN: no open connection transmits anything any more, and nobody tells the app. New ones work. */
    switchVpn: () => {
      own.connection.isSilent = true
      for (const socket of own.sockets) Object.assign(socket, { emit: () => true, send: () => {} })
    },
    /** The phone's clock is wrong by this time from now on. The server's stays right. */
    setClockAhead: (ms: number) => {
      device.ahead = ms
    },
    setStorageFull: (isFull: boolean) => {
      own.isFull = isFull
    },
    isFull: () => own.isFull,
    /** One host alone fails from now on, or null: all work again. */
    failHost: (host: Host | null, how: Outage = 'refuses') => {
      if (host) own.outages.set(host, how)
      else own.outages.clear()
      if (host === 'socket') endSockets()
    },
    /** The user opens another app. Android may end this one then: call `kill`, and pass what it returns to `startPhone`. */
    leaveApp: () => setHidden(true),
    returnToApp: () => setHidden(false),
  }
}
