/*
 * Holds the title for missions, in both languages.
 */
import type { Words } from '../words'

export const missions = {
  'missions.title': { fa: 'مأموریت‌ها', en: 'Missions' },
} satisfies Words<'missions'>
