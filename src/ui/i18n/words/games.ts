/*
 * Titles the shelves of games, each with a subtitle, and names the kinds of game for publishing.
 * "Under 10 minutes" and "3 or more players" are fixed text that follows no value, so they hold
 * only while the shelves are filled by those limits.
 */
import type { Words } from '../words'

export const games = {
  'games.shelf.quick': { fa: 'دوئل‌های سریع', en: 'Quick duels' },
  'games.shelf.quick.sub': { fa: 'کمتر از ۱۰ دقیقه', en: 'Under 10 minutes' },
  'games.shelf.board': { fa: 'بازی‌های رومیزی', en: 'Board games' },
  'games.shelf.board.sub': { fa: 'با فکر و حوصله', en: 'Think it through' },
  'games.shelf.group': { fa: 'بازی‌های گروهی', en: 'Group games' },
  'games.shelf.group.sub': { fa: '۳ نفر یا بیشتر', en: '3 or more players' },
  'games.publish.kind.duel': { fa: 'دوئل', en: 'Duel' },
  'games.publish.kind.group': { fa: 'گروهی', en: 'Group' },
  'games.publish.kind.solo': { fa: 'تک‌نفره', en: 'Solo' },
  'games.publish.kind.board': { fa: 'رومیزی', en: 'Board' },
  'games.publish.kind.sport': { fa: 'ورزشی', en: 'Sport' },
  'games.publish.kind.puzzle': { fa: 'معمایی', en: 'Puzzle' },
} satisfies Words<'games'>
