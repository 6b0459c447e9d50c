/** The app adds the names of its writes here: see `app/queuedWrites.ts`. */
// biome-ignore lint/suspicious/noEmptyInterface: other files extend it
export interface Register {}

export type SyncedValueName = Register extends { syncedValue: infer Name extends string } ? Name : string
export type QueuedWriteName = Register extends { queuedWrite: infer Name extends string } ? Name | SyncedValueName : string
