import { minify, type Plugin } from 'vite'

/** The libraries that every start needs, in a chunk of their own: it stays cached when only our code changes. */
export const LIBRARY_CHUNK = { name: 'ground', test: /\/node_modules\/(react|react-dom|scheduler|react-router|zustand)\// }

/**
 * Minifies the code but keeps our function names, by which the phone recognises equal errors of different builds. Why not the bundler's own
 * minifier: it would keep React's names too, which adds 62 kB to the start.
 */
export function minifyWithNames(): Plugin {
  return {
    name: 'kivora-names',
    apply: 'build',
    enforce: 'post',
    async generateBundle(_, bundle) {
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
      await Promise.all(
        chunks.map(async (chunk) => {
          const keepNames = chunk.name !== LIBRARY_CHUNK.name
          const compress = { keepNames: { function: keepNames, class: keepNames } }
          const { code, errors } = await minify(chunk.fileName, chunk.code, {
            module: true,
            mangle: { toplevel: true, keepNames },
            compress,
          })
          if (errors.length) throw new Error(errors[0]!.message)
          chunk.code = code
        }),
      )
    },
  }
}
