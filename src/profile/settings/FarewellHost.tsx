import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useMyAvatar } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { hasAccount, isGuest } from '#/core/session/sessionStore'
import { Avatar } from '#/ui/identity/Avatar'
import { TONES } from '#/ui/kit/tones'
import { useOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
import { FAREWELL_LEAD_MS, FAREWELL_TIMES, type FarewellKind, useFarewell } from './farewell'

const REDUCED_MS = 1900
const ARRIVE = 'cubic-bezier(0.16, 1, 0.3, 1)'
const RISE = 'cubic-bezier(0.4, 0, 0.9, 0.4)'
const CLOSE = 'cubic-bezier(0.6, 0, 0.9, 0.4)'
const SPREAD = 'cubic-bezier(0.1, 0.8, 0.3, 1)'

const TEXTS: Record<FarewellKind, [title: TextKey, body: TextKey]> = {
  signOut: ['bye.signOut.title', 'bye.signOut.body'],
  guestOut: ['bye.guest.title', 'bye.guest.body'],
  forget: ['bye.forget.title', 'bye.forget.body'],
  delete: ['bye.delete.title', 'bye.delete.body'],
}

type Part = 'layer' | 'group' | 'glow' | 'ring' | 'pulse' | 'face' | 'line' | 'words'
type Move = [part: Part, frames: Keyframe[], duration: number, delay: number, easing: string]

const FADE_IN = [{ opacity: 0 }, { opacity: 1 }]

function farewellMoves(kind: FarewellKind, lasts: number, reduced: boolean, lite: boolean): Move[] {
  const { beat } = FAREWELL_TIMES[kind]
  const layer: Move = ['layer', FADE_IN, lasts / 10, 0, 'ease-in-out']
  if (reduced) return [layer, ['group', FADE_IN, 460, 60, ARRIVE], ['words', FADE_IN, 440, 200, ARRIVE]]
  const appears: Move[] = [
    layer,
    [
      'group',
      [
        { opacity: 0, scale: '0.86' },
        { opacity: 1, scale: '1' },
      ],
      460,
      60,
      ARRIVE,
    ],
    [
      'words',
      [
        { opacity: 0, translate: '0 14px' },
        { opacity: 1, translate: '0 0' },
      ],
      440,
      beat + (kind === 'delete' ? 680 : 320),
      ARRIVE,
    ],
  ]
  if (kind === 'delete')
    return [
      ...appears,
      ['group', [{ scale: '1' }, { scale: '1.05', offset: 0.22 }, { scale: '0.1', opacity: 0 }], 560, beat, CLOSE],
      [
        'line',
        [
          { opacity: 0, scale: '0 1' },
          { opacity: 1, scale: '1 1', offset: 0.45 },
          { opacity: 0, scale: '1 1' },
        ],
        520,
        beat + 560,
        ARRIVE,
      ],
    ]
  appears.push(['face', [{}, { translate: '0 -34px', scale: '0.8', opacity: 0 }], 620, beat, RISE])
  if (!lite)
    appears.push([
      'pulse',
      [
        { opacity: 0.6, scale: '1' },
        { opacity: 0, scale: '1.75' },
      ],
      780,
      beat + 40,
      SPREAD,
    ])
  if (kind === 'forget') {
    appears.push(['ring', [{}, { scale: '0.68', opacity: 0 }], 520, beat + 420, CLOSE])
    if (!lite) appears.push(['glow', [{}, { opacity: 0 }], 520, beat + 420, 'ease-in'])
  }
  return appears
}

/** Animates the user's photo, in a different way for each kind of goodbye. A tap skips the rest. */
function Farewell({ kind, onSeen }: { kind: FarewellKind; onSeen: () => void }) {
  const t = useT()
  const { src, fallback } = useMyAvatar()
  const reduced = usePrefersReducedMotion()
  const lite = usePerfMode() === 'lite'
  const layer = useRef<HTMLDivElement>(null)
  const seen = useEffectEvent(onSeen)
  const [title, defaultBody] = TEXTS[kind]
  // Read once, because the session ends while the text still shows.
  const [guest] = useState(isGuest)
  const [isKept] = useState(hasAccount)
  const body = kind === 'delete' && guest ? 'bye.delete.guest' : kind === 'guestOut' && !isKept ? 'bye.guest.lost' : defaultBody
  // Holds back interruptions while the goodbye shows.
  useOverlayActivity('make')

  useEffect(() => {
    const root = layer.current!
    const lasts = reduced ? REDUCED_MS : FAREWELL_TIMES[kind].lasts
    const running = farewellMoves(kind, lasts, reduced, lite).map(([part, frames, duration, delay, easing]) =>
      (part === 'layer' ? root : root.querySelector(`[data-part=${part}]`)!).animate(frames, { duration, delay, easing, fill: 'forwards' }),
    )
    const timers = [
      setTimeout(() => haptic('launch'), reduced ? 120 : FAREWELL_TIMES[kind].beat),
      setTimeout(() => seen(), lasts - FAREWELL_LEAD_MS),
    ]
    return () => {
      for (const timer of timers) clearTimeout(timer)
      for (const animation of running) animation.cancel()
    }
  }, [kind, reduced, lite])

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: it ends by itself
    <div
      ref={layer}
      role="status"
      data-kv-farewell={kind}
      className={`${TONES[kind === 'delete' ? 'danger' : 'brand']} fixed inset-0 z-100 flex flex-col items-center justify-center gap-8 bg-bg px-8 text-center text-ink opacity-0`}
      onClick={onSeen}
    >
      <div className="relative grid size-33 place-items-center">
        <div data-part="group" className="absolute inset-0 grid place-items-center opacity-0">
          {!lite && (
            <span
              data-part="glow"
              className="absolute -inset-8.5 rounded-full bg-[radial-gradient(color-mix(in_srgb,var(--kv-tone)_40%,transparent),transparent_66%)]"
            />
          )}
          <span data-part="ring" className="absolute inset-0 rounded-full inset-ring-2 inset-ring-tone/65" />
          {!lite && <span data-part="pulse" className="absolute inset-0 rounded-full opacity-0 inset-ring-2 inset-ring-tone" />}
          <span data-part="face">
            <Avatar src={src} fallback={fallback} size="xl" eager />
          </span>
        </div>
        {kind === 'delete' && <span data-part="line" className="absolute h-px w-40 bg-tone opacity-0" />}
      </div>
      <div data-part="words" className="opacity-0">
        <h2 className="h1">{t(title)}</h2>
        <p className="mt-1 text-balance text-ink-muted">{t(body)}</p>
      </div>
    </div>
  )
}

export function FarewellHost() {
  const shown = useFarewell((farewell) => farewell.shown)
  if (!shown) return null
  const { kind, id, release } = shown
  // biome-ignore lint/plugin: it ends by itself
  return createPortal(<Farewell key={id} kind={kind} onSeen={release} />, document.body)
}
