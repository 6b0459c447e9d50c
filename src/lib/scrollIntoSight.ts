/** As the `ref` of a message: scrolls it into view when it appears, because on a short phone it may be below the visible part. */
export const scrollIntoSight = (message: HTMLElement | null) => message?.scrollIntoView({ block: 'nearest' })
