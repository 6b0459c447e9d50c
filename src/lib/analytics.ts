type Properties = Record<string, unknown>
/** A plain `string` may be a name, an address or a text that the user typed, so it doesn't compile. Known words and a `codeWord` do. */
type Coded<Parameters> = { [Name in keyof Parameters]: string extends Parameters[Name] ? never : Parameters[Name] }
type CodeWord = string & { readonly isCode: true }
/** For words from a catalogue of the app or its server, which say nothing about any person. */
export const codeWord = (word: string) => word as CodeWord
type Sink = (name: string, properties: Properties) => void

const MAX_EVENTS = 2000
const REPEAT_MS = 1000

/** Undefined until it is known whether there is a sink. Events wait until then. */
let sink: Sink | null | undefined
let early: [name: string, parameters: Properties][] = []
const MAX_EARLY = 50
let enabled = true
let global: Properties = {}
let sent = 0
let last = { key: '', at: 0 }
let screen = ''
let screenBefore = ''

export function setAnalyticsSink(to: Sink | null): void {
  sink = to
  const waited = early
  early = []
  for (const event of waited) reportEvent(...event)
}
export const setAnalyticsEnabled = (on: boolean): void => {
  enabled = on
}
/** Parameters for every later event. An event's own parameters take precedence. */
export const setAnalyticsProps = (properties: Properties): void => {
  global = { ...global, ...properties }
}

function keyOf(name: string, parameters: Properties): string {
  try {
    return name + JSON.stringify(parameters)
  } catch {
    return name
  }
}

/**
 * Reports a product event to the analytics company, which gets only coded values. Never throws. An exact repeat within a second is dropped.
 */
export const trackEvent = <const Parameters extends Properties>(name: string, parameters?: Coded<Parameters>): void =>
  reportEvent(name, parameters)

function reportEvent(name: string, parameters: Properties = {}): void {
  if (sink === undefined && early.length < MAX_EARLY) early.push([name, parameters])
  if (!enabled || !sink || sent >= MAX_EVENTS) return
  const key = keyOf(name, parameters)
  const now = performance.now()
  if (key === last.key && now - last.at < REPEAT_MS) return
  last = { key, at: now }
  sent++
  try {
    sink(name, { ...global, ...parameters })
  } catch {
    // errors of the sink don't matter here
  }
}

export function trackScreen(name: string): void {
  if (name === screen) return
  screenBefore = screen
  screen = name
  reportEvent('screen_view', { screen: name })
}

/** The screen before the current one; empty on the first. */
export const previousScreen = (): CodeWord => codeWord(screenBefore)
