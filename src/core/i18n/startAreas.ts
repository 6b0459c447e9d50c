// The areas that the first paint needs. All others load right after it.
export * from './words/common'
export * from './words/nav'
export * from './words/tab'
