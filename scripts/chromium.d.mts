/**
 * Types the browser lookups of `chromium.mjs`, where undefined means that no browser was found.
 */
export function findBareChromium(): string | undefined
export function findChromium(): string | undefined
