import type { Plugin } from 'vite'

/**
 * The router creates its components in ways that a bundler treats as side effects, so unused ones (forms, error pages, prefetching links)
 * would be included. Marking them as pure saves 26 kB of the first paint, and about 10 ms of a first start on a slow phone. Why not the
 * bundler's `manualPureFunctions`: it keeps components with a `displayName`, and with `React` in the list, it also removes effects.
 */
export function pureRouter(): Plugin {
  return {
    name: 'kivora-pure-router',
    apply: 'build',
    transform: {
      filter: { id: /\/node_modules\/react-router\/dist\// },
      handler: (code) => ({
        code: code
          // Only a page for errors of server components has a `contextType`.
          .replace(/^[\w$]+\.(?:displayName = "[^"]*"|contextType = [\w$]+);$/gm, '')
          .replace(/= (React\d*\.(?:forwardRef|memo|createContext)\()/g, '= /* @__PURE__ */ $1'),
        map: null,
      }),
    },
  }
}
