/*
 * Compares the protocol guide with the code. Events and error codes are found by searching the
 * source text with patterns, while games and notifications come from their imported definitions,
 * from which the expected table cells are built. The guide and the sources are read once, on
 * loading, by paths relative to the working directory, so the tests must run from the project's
 * root.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { linesOf, NOTIFICATION_REGISTRY, type NotificationType, notificationSpec } from '#/notifications/registry'
import { RULES_BY_PATH } from './matches/rules'

const guide = readFileSync('dev/server/protocol.md', 'utf8')

/** The rows of the table under a heading, by the name in their first cell. */
function tableUnder(heading: string): Record<string, string[]> {
  const [, section = ''] = guide.split(`## ${heading}\n`)
  const rows = section.split('\n## ')[0]!.matchAll(/^\| `([^`]+)` \| (.*) \|$/gm)
  // A row "| `x` | a | b |" becomes x: ['a', 'b']. A heading that isn't found gives {}.
  return Object.fromEntries([...rows].map(([, name, cells]) => [name, cells!.split('|').map((cell) => cell.trim())]))
}

const codeIn = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !file.includes('.test.'))
    .map((file) => readFileSync(join(folder, file), 'utf8'))
    .join('\n')
const [app, standIn] = [codeIn('src'), codeIn('dev/server')]
const inCode = (names: Iterable<string>) => [...names].map((name) => `\`${name}\``).join(', ')

test('the guide lists all events that the stand-in sends, and only those that the app knows', () => {
  const events = Object.keys(tableUnder('Events'))
  // The greedy `.*` runs to the last quoted name with a dot, so a line yields one event at most.
  const sent = [...standIn.matchAll(/(?:sendTo\w+\(|publish\(|event: ).*'([a-z]+\.[a-z]+)'/g)].map(([, name]) => name)
  // With an empty list the next check would pass, so a minimum proves that the pattern still
  // matches the code.
  expect(sent.length).toBeGreaterThan(20)
  expect(events).toEqual(expect.arrayContaining(sent))
  expect(events.filter((name) => !app.includes(`'${name}'`))).toEqual([])
})

test('the guide lists the error codes that the app explains', () => {
  // Only codes with an underscore are found: 'not_found' is, 'server' isn't.
  const codes = [...standIn.matchAll(/Failure\(\d+, '(\w+_\w+)'/g)].map(([, code]) => code!)
  const explained = codes.filter((code) => new RegExp(`\\b${code}\\b`).test(app))
  expect(explained.length).toBeGreaterThan(30)
  expect(explained.filter((code) => !guide.includes(`\`${code}\``))).toEqual([])
})

test('the guide lists the actions of each game', () => {
  const games = [...RULES_BY_PATH].map(([path, { actions, away, spoken }]) => {
    // The cells are compared as text, so the guide must keep this order: the game's own actions,
    // then `leave`, then `away`.
    const names = new Set([...Object.keys(actions), 'leave', ...(away ? ['away'] : [])])
    return [path, [inCode(names), inCode(spoken)]]
  })
  expect(tableUnder('Actions in games')).toEqual(Object.fromEntries(games))
})

/** The params that the app reads of a notification, and its tag with their names in braces. */
function paramsOf(type: NotificationType): [params: string, tag: string] {
  const { of, link, collapse, thing, timeout } = notificationSpec(type)
  const names = new Set(of === 'person' ? ['actor'] : [])
  // Records each name that is read and returns it in braces, so a tag built from `params.room`
  // would contain {room}. The actor is an object because its id is read.
  const params = new Proxy<Record<string, unknown>>(
    {},
    {
      get(_, name: string) {
        names.add(name)
        return name === 'actor' ? { id: '{actor.id}' } : `{${name}}`
      },
    },
  )
  link(params)
  thing?.(params)
  timeout?.(params)
  linesOf(type, params, 'en')
  const tag = collapse(params)
  // It is read for every text, also for those without a number.
  const [one, two] = [1, 2].map((count) => JSON.stringify(linesOf(type, { count }, 'en')))
  if (one === two) names.delete('count')
  return [inCode([...names].sort()), inCode([tag])]
}

test('the guide lists all kinds of notifications, with what the server needs for them', () => {
  const types = Object.keys(NOTIFICATION_REGISTRY) as NotificationType[]
  const needed = types.map((type) => {
    const { channel, cap } = notificationSpec(type)
    const [params, tag] = paramsOf(type)
    return [type, [params, tag, channel, cap ? String(cap) : '']]
  })
  // Drops the first cell after the type, which has no counterpart in the code's values.
  const listed = Object.entries(tableUnder('Notifications')).map(([type, [, ...cells]]) => [type, cells])
  expect(Object.fromEntries(listed)).toEqual(Object.fromEntries(needed))
})
