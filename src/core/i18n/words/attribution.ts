/*
 * Names the map and the information about it in Persian and English.
 */
import type { Words } from '../words'

export const attribution = {
  'attribution.label': { fa: 'دربارهٔ نقشه', en: 'About the map' },
  'attribution.title': { fa: 'نقشه', en: 'Map' },
} satisfies Words<'attribution'>
