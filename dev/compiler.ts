import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import babel from '@rolldown/plugin-babel'
import { reactCompilerPreset } from '@vitejs/plugin-react'
import type { Plugin } from 'vite'

const ROOT = join(import.meta.dirname, '..')
const MEMORY = join(ROOT, 'node_modules/.cache/compiler')
const TOOLS = ['@babel/core', '@rolldown/plugin-babel', '@vitejs/plugin-react', 'babel-plugin-react-compiler']

/** Files without hooks and JSX have nothing to compile. */
const CALLS_HOOK = /\buse[A-Z]\w*\s*[(<]/
const concerns = (code: string, id: string) => /x(\?|$)/.test(id) || CALLS_HOOK.test(code)

/** The key changes with the tools' versions and the mode. Development mode also watches for changed files. */
function toolsKey(): string {
  const hash = createHash('sha1').update(String(process.env.NODE_ENV === 'development'))
  for (const tool of TOOLS) hash.update(readFileSync(join(ROOT, 'node_modules', tool, 'package.json')))
  return hash.digest('hex')
}

function recall(file: string): unknown {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    return undefined
  }
}

/**
 * The React compiler takes half of the start-up time of a build or test run on one thread. It runs on its own threads here, and its output
 * is cached until the file changes.
 */
export async function compiler(): Promise<Plugin> {
  const inner = (await babel({ presets: [reactCompilerPreset()], parallel: true })) as Plugin
  const { transform, closeWatcher } = inner as { transform: { handler: Handler }; closeWatcher: () => void }
  const compile = transform.handler
  let tools = ''
  mkdirSync(MEMORY, { recursive: true })
  transform.handler = async function (code, id, options) {
    if (!concerns(code, id)) return
    // Reads the key with the first file, because the environment is only final by then.
    tools ||= toolsKey()
    const key = createHash('sha1').update(tools).update(relative(ROOT, id)).update('\0').update(code).digest('hex')
    const file = join(MEMORY, key)
    const known = recall(file)
    if (known) return known
    const made = await compile.call(this, code, id, options)
    if (made) {
      // Writes and renames, because another process may read the file at the same moment.
      writeFileSync(`${file}.${process.pid}`, JSON.stringify(made))
      renameSync(`${file}.${process.pid}`, file)
    }
    return made
  }
  // Stops the threads. Otherwise a test run waits for them.
  inner.closeBundle = () => closeWatcher()
  return inner
}

type Handler = (this: unknown, code: string, id: string, options: unknown) => Promise<unknown>
