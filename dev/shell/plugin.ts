import type { Plugin } from 'vite'

/** Serves the stand-in for the native shell on the development server. It is never part of a build, and tests install their own. */
export function standInShell(): Plugin {
  return {
    name: 'kivora-stand-in-shell',
    apply: (_, { command }) => command === 'serve' && !process.env.VITEST,
    transformIndexHtml: () => [{ tag: 'script', attrs: { type: 'module', src: '/dev/shell/start.ts' }, injectTo: 'head-prepend' }],
  }
}
