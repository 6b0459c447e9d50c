import { type ComponentType, lazy } from 'react'

/** A component whose code is fetched when it is first drawn: the start waits for nothing that it doesn't show. */
export const onDemand = <Props extends object>(load: () => Promise<ComponentType<Props>>) => lazy(async () => ({ default: await load() }))
