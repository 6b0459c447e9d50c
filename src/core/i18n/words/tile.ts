import type { Words } from '../words'

export const tile = {
  'tile.wheel.free': { fa: '{n} چرخش رایگان', en: '{n|free spin|free spins}' },
  'tile.wheel.tomorrow': { fa: 'فردا دوباره رایگان', en: 'Free again tomorrow' },
  'tile.missions.ready': { fa: '{n} جایزه آماده', en: '{n|reward|rewards} ready' },
} satisfies Words<'tile'>
