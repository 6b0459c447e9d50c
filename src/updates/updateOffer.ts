import { type Bootstrap, useBootstrapStore } from '#/core/access/bootstrapStore'
import { buildSettings } from '#/core/build/buildSettings'
import { serverNow } from '#/core/clock/serverClock'
import { distributionChannel } from '#/core/device/distribution'
import { isNative } from '#/core/device/nativeShell'
import type { Locale } from '#/core/i18n/locale'
import { fieldsOf, textOf } from '#/lib/readFields'
import { releaseNoteLines } from './releaseNoteLines'
import { type RunningApp, useRunningApp } from './runningApp'
import { STORE_LINKS, type Store } from './stores'
import { updateFromBootstrap } from './updateDecision'

/** An offered update of the native app. */
export interface UpdateOffer {
  /** The running version is no longer supported. */
  forced: boolean
  name: string
  build: number
  notes: Record<Locale, string[]>
  downloadUrl: string | null
  /** The source of the update if it can't be downloaded directly. */
  store: Store | null
}

/** The source of forced updates without a link. Our own site always has the installer. */
const { publicWebHost: site } = buildSettings
const OWN_SITE: Store = { name: { fa: site, en: site }, app: `https://${site}`, web: `https://${site}` }

interface ServerWord {
  data: Bootstrap | null
  mustUpdate: boolean
  fetchedAt: number | null
}

export function offerFrom({ data, mustUpdate, fetchedAt }: ServerWord, running: RunningApp): UpdateOffer | null {
  if (!data) return null
  const { latest, changelog, download_url } = data.version ?? {}
  const build = data.version?.build ?? 0
  const decision = updateFromBootstrap(data, running)
  // The response may be from an earlier run, and the update installed since. Then the user must get in, even offline.
  const isDone = (fetchedAt ?? 0) < serverNow() - performance.now() && build > 0 && running.build >= build
  const forced = decision.kind === 'blocked' || (mustUpdate && !isDone)
  const store = download_url ? null : (STORE_LINKS[distributionChannel()] ?? (forced ? OWN_SITE : null))
  // An update without any source isn't offered.
  if (!forced && (decision.kind !== 'store' || !(download_url || store))) return null

  const notes = fieldsOf(changelog)
  const notesIn = (locale: Locale) => releaseNoteLines(textOf(notes[locale]) ?? '')
  return {
    forced,
    name: 'latestName' in decision ? decision.latestName : (textOf(latest) ?? ''),
    build: decision.kind === 'store' ? decision.latest : build,
    notes: { fa: notesIn('fa'), en: notesIn('en') },
    downloadUrl: download_url || null,
    store,
  }
}

export function useUpdateOffer(): UpdateOffer | null {
  const word = useBootstrapStore()
  const running = useRunningApp()
  return isNative ? offerFrom(word, running) : null
}
