import { type DistributionChannel, storeAppLink } from '#/core/device/distribution'
import type { Bilingual } from '#/core/i18n/locale'
import { APP_ID } from './runningApp'

export interface Store {
  name: Bilingual
  /** Address of the app's page in the store's own app. */
  app: string
  /** The same page on the web, for phones without the store's app. */
  web: string
}

const createStore = (channel: 'bazaar' | 'myket', host: string, name: Bilingual): Store => ({
  name,
  app: storeAppLink(channel, APP_ID)!,
  web: `https://${host}/app/${APP_ID}`,
})

/** The stores that update the builds of their own channel. */
export const STORE_LINKS: Partial<Record<DistributionChannel, Store>> = {
  bazaar: createStore('bazaar', 'cafebazaar.ir', { fa: 'کافه‌بازار', en: 'Cafe Bazaar' }),
  myket: createStore('myket', 'myket.ir', { fa: 'مایکت', en: 'Myket' }),
}
