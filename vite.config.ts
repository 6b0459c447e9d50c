import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { assets } from './dev/assets.ts'
import { SIGN_IN_CHUNKS } from './dev/chunks.ts'
import { creditWorkers, licences } from './dev/licences.ts'
import { LIBRARY_CHUNK, minifyWithNames } from './dev/minify.ts'
import { modelFiles } from './dev/models.ts'
import { plainStyles } from './dev/plainStyles.ts'
import { pureRouter } from './dev/pureRouter.ts'
import { release } from './dev/release.ts'
import { standInServer } from './dev/server/plugin.ts'
import { standInShell } from './dev/shell/plugin.ts'
import { startStyles } from './dev/startStyles.ts'
import { texts } from './dev/texts.ts'

export default defineConfig({
  resolve: { tsconfigPaths: true },
  plugins: [
    // Fails for a component that can't be compiled. `'use no memo'` excludes one.
    react({ compiler: { panicThreshold: 'all_errors' } }),
    tailwind(),
    texts(),
    assets('remote', modelFiles),
    licences(),
    pureRouter(),
    release(),
    minifyWithNames(),
    plainStyles(),
    startStyles(),
    standInServer(),
    standInShell(),
  ],
  // Vite would find these packages only on first use. They are listed so that the page doesn't reload in the middle of a first run.
  optimizeDeps: {
    include: [
      'lottie-web/build/player/lottie_light',
      'lottie-web/build/player/lottie_light_canvas',
      '@rive-app/canvas',
      'react',
      'react/compiler-runtime',
      'react/jsx-dev-runtime',
      'react-dom',
      'react-dom/client',
      'react-router',
      'zustand',
      'zustand/middleware',
      'zustand/react/shallow',
      'mediabunny',
      'uqr',
      'libphonenumber-js',
      'lucide-react',
      'maplibre-gl',
      '@tensorflow/tfjs-core',
      '@tensorflow/tfjs-converter',
      '@tensorflow/tfjs-backend-webgl',
    ],
  },
  // The map's worker is a module.
  worker: { format: 'es', plugins: () => [creditWorkers(), minifyWithNames()] },
  server: { port: 5173, host: true },
  build: {
    target: 'es2022',
    modulePreload: { polyfill: false },
    // Crash reports contain the names of functions, so these are kept.
    minify: false,
    cssMinify: 'lightningcss',
    rolldownOptions: {
      output: {
        codeSplitting: {
          // The code of the home tab is one file, and that of the other tabs is another. A hundred small files would delay them.
          groups: [
            LIBRARY_CHUNK,
            { name: 'start', tags: ['$initial'] },
            ...SIGN_IN_CHUNKS,
            { name: 'home', test: /\/discovery\/deck\/AroundScreen\.tsx/ },
            { name: 'tabs', test: /\/(ExploreTab|MessagesTab|GamesHub|MeScreen)\.tsx/ },
          ],
        },
      },
    },
  },
})
