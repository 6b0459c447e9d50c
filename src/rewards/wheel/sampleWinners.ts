import type { Bilingual } from '#/core/i18n/locale'
import type { WheelWinner } from './wheelStore'

/** Shown until the server has sent the real winners. */
export const DEMO_WINNERS: readonly (Omit<WheelWinner, 'name'> & { name: Bilingual })[] = [
  { name: { fa: 'لیلا', en: 'Leila' }, socket: 0, level: 3, ago: 4 },
  { name: { fa: 'امید', en: 'Omid' }, socket: 2, level: 2, ago: 11 },
  { name: { fa: 'ترانه', en: 'Taraneh' }, socket: 6, level: 4, ago: 26 },
  { name: { fa: 'کاوه', en: 'Kaveh' }, socket: 4, level: 1, ago: 48 },
  { name: { fa: 'شیرین', en: 'Shirin' }, socket: 3, level: 2, ago: 95 },
  { name: { fa: 'بابک', en: 'Babak' }, socket: 5, level: 3, ago: 140 },
]
