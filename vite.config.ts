import tailwind from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { assets } from './build/assets.ts'
import { creditWorkers, licences } from './build/licences.ts'
import { LIBRARY_CHUNK, minifyWithNames } from './build/minify.ts'
import { modelFiles } from './build/models.ts'
import { plainStyles } from './build/plainStyles.ts'
import { release } from './build/release.ts'
import { startStyles } from './build/startStyles.ts'
import { texts } from './build/texts.ts'
import { standInServer } from './dev/server/plugin.ts'
import { standInShell } from './dev/shell/plugin.ts'

export default defineConfig({
  resolve: { tsconfigPaths: true },
  plugins: [
    // Fails for a component that can't be compiled. `'use no memo'` excludes one.
    react({ compiler: { panicThreshold: 'all_errors' } }),
    tailwind(),
    texts(),
    assets('remote', modelFiles),
    licences(),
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
  server: { port: 5173 },
  build: {
    target: 'es2022',
    modulePreload: { polyfill: false },
    // `minifyWithNames` does it.
    minify: false,
    cssMinify: 'lightningcss',
    rolldownOptions: {
      output: {
        codeSplitting: {
          // One file for each step of the start. A hundred small files would delay it.
          groups: [
            LIBRARY_CHUNK,
            { name: 'start', tags: ['$initial'] },
            // Signing in, with everything that it shares with the tabs. New users see it first, and would otherwise wait for all tabs.
            { name: 'signIn', test: /\/account\/(SignInSheet|AuthStage)\.tsx/ },
            { name: 'home', test: /\/discovery\/deck\/AroundScreen\.tsx/ },
            { name: 'tabs', test: /\/(ExploreTab|MessagesTab|GamesHub|MeScreen)\.tsx/ },
          ],
        },
      },
    },
  },
})
