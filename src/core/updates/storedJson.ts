import { readText, writeText } from '#/lib/storedText'

/** A JSON value in local storage; null when there is none or it is damaged. */
export function readJson(key: string): unknown {
  try {
    return JSON.parse(readText(key) ?? 'null')
  } catch {
    return null
  }
}

export const writeJson = (key: string, value: unknown): void => writeText(key, JSON.stringify(value))
