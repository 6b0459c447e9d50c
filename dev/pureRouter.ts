import type { Plugin } from 'vite'

/**
 * The router makes its components in ways that a build must take for deeds, so all of them would come along: links that load ahead, forms,
 * error pages. Told otherwise, it leaves out those that nobody uses, more than half of the router.
 */
export function pureRouter(): Plugin {
  return {
    name: 'kivora-pure-router',
    apply: 'build',
    transform: {
      filter: { id: /\/node_modules\/react-router\/dist\// },
      handler: (code) => ({
        code: code
          .replace(/^[\w$]+\.displayName = "[^"]*";$/gm, '')
          .replace(/= (React\d*\.(?:forwardRef|memo|createContext)\()/g, '= /* @__PURE__ */ $1'),
        map: null,
      }),
    },
  }
}
