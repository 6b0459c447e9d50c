// The areas of which the first paint shows texts. All others follow right after it.
export * from './words/common'
export * from './words/nav'
export * from './words/tab'
