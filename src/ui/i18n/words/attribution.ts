/*
 * Holds one text, the label about the map, in both languages.
 */
import type { Words } from '../words'

export const attribution = {
  'attribution.label': { fa: 'دربارهٔ نقشه', en: 'About the map' },
} satisfies Words<'attribution'>
