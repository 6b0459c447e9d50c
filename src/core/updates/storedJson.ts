import { readText, writeText } from '#/lib/storedText'

/** Reads a JSON value from local storage; null if it is missing or invalid. */
export function readJson(key: string): unknown {
  try {
    return JSON.parse(readText(key) ?? 'null')
  } catch {
    return null
  }
}

export const writeJson = (key: string, value: unknown): void => writeText(key, JSON.stringify(value))
