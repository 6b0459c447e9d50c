import { expect, test } from 'vitest'
import { addPlainStyles } from './plainStyles'

const old = (css: string) => `@supports not (color:lab(0 0 0)){${css}}`

test.each([
  ['rules that need none stay as they are', '@layer a{.a{color:red}}@import "a";', '@layer a{.a{color:red}}@import "a";'],
  [
    'a transparent colour of the theme',
    ':root{--ink:#102030;--edge:var(--ink)}.a{color:color-mix(in srgb, var(--edge) 38%, transparent)}',
    `:root{--ink:#102030;--edge:var(--ink)}${old(':root{--ink--rgb:16 32 48;--edge--rgb:var(--ink--rgb,127 127 127)}')}.a{color:color-mix(in srgb, var(--edge) 38%, transparent)}${old('.a{color:rgb(var(--edge--rgb,127 127 127) / 38%)}')}`,
  ],
  [
    'the stronger of two mixed colours, even in nested mixes',
    '@media print{.a{background:linear-gradient(color-mix(in srgb, red 20%, color-mix(in srgb, blue, white 80%)), red);top:0}}',
    `@media print{.a{background:linear-gradient(color-mix(in srgb, red 20%, color-mix(in srgb, blue, white 80%)), red);top:0}${old('.a{background:linear-gradient(white, red)}')}}`,
  ],
  [
    'units',
    '.a{height:calc(100dvh - 2lh);background:url("a;b.png")}',
    `.a{height:calc(100dvh - 2lh);background:url("a;b.png")}${old('.a{height:calc(100vh - 3.2em)}')}`,
  ],
  [
    'a transparent colour for which Tailwind’s own fallback is opaque',
    '.a{color:var(--b)}@supports (color:color-mix(in lab, red, red)){.a{color:color-mix(in oklab, #fff 50%, transparent)}}',
    `.a{color:var(--b)}@supports (color:color-mix(in lab, red, red)){.a{color:color-mix(in oklab, #fff 50%, transparent)}}${old('.a{color:rgb(255 255 255 / 50%)}')}`,
  ],
  [
    'a whole animation',
    '@keyframes a{0%{top:0}to{top:50dvh}}',
    `@keyframes a{0%{top:0}to{top:50dvh}}${old('@keyframes a{0%{top:0}to{top:50vh}}')}`,
  ],
])('plain styles for old web views: %s', (_, css, expected) => {
  expect(addPlainStyles([css])).toEqual([expected])
})
