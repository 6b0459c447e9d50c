export type BreadcrumbKind = 'net' | 'life' | 'route' | 'action'

export interface Breadcrumb {
  at: number
  kind: BreadcrumbKind
  text: string
}

/** Set at startup. The rest of a record's context is read when the record is made. */
export interface CrashContext {
  version: string
  bundle: string
  channel: string
  platform: string
  osVersion: string
  model: string
  tier: string
  locale: string
  route: string
  deviceId: string
}

export interface CrashRecord {
  id: string
  at: number
  /** `error`, `unhandled`, `handled`, `fatal`, `boot`, or a name that the reporting code chose. */
  kind: string
  type: string
  message: string
  frames: string[]
  fingerprint: string
  context: CrashContext & { uptimeSec: number; online: boolean }
  breadcrumbs: Breadcrumb[]
  /** How often the error occurred again in the same run. */
  repeats: number
}
