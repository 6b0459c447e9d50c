/** No server counts this far. It isn't a round number, because users write those in texts. */
const FIRST = 8_264_179_350_000
/** Some ids have a letter before the number, such as `u8264179350005`. */
const SAMPLE = /^[a-z]?8264179350\d{3}$/

/** The id of the n-th sample person or post, counted from 1. */
export const sampleId = (n: number): number => FIRST + n

/** The n of a sample. Use it instead of the id for choices that should always be the same. Other ids are returned as they are. */
export const sampleNumber = (id: number): number => (isSampleId(id) ? id - FIRST : id)

/** Accepts numbers and text. */
export const isSampleId = (id: unknown): boolean => (typeof id === 'number' || typeof id === 'string') && SAMPLE.test(`${id}`)

/** Whether a request is about a sample person or post: a part of its path or a value in its content is the id of one. */
export const hasSampleId = (path: string, content?: unknown): boolean => path.split(/[/?=&,]/).some(isSampleId) || containsSampleId(content)
const containsSampleId = (value: unknown): boolean =>
  value instanceof Object ? Object.values(value).some(containsSampleId) : isSampleId(value)

/** Earlier versions numbered the samples from 1 on. For addresses and stored data that can only mean a sample. */
export const toSampleId = (id: unknown): number => (isSampleId(id) ? Number(id) : sampleId(Number(id)))
