// The areas of which the way in shows texts: they come with it.
export * from './words/auth'
export * from './words/security'
