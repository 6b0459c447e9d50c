/*
 * Draws one tile for sharing: a coloured square with a sign, and a name below it. `WAYS` maps each
 * way to its text key, colour and sign, and `ShareWay` is derived from its keys, so a new entry
 * also extends the type. The tile itself shares nothing: the caller passes `onClick` and reports
 * progress through `busy` and `done`.
 */
import { Check, Download, Ellipsis, Link2, MessageCircle, MessageSquareText, Send } from 'lucide-react'
import type { ComponentProps, CSSProperties, ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { cn } from '../cn'
import { Spinner } from '../screens/Spinner'
import { PlainButton } from './PlainButton'

/**
 * The same view box and stroke width as the lucide icons, so that the signs drawn here match them.
 * `currentColor` becomes white inside the tile.
 */
const drawing = { viewBox: '0 0 24 24', fill: 'none', stroke: 'currentColor', strokeWidth: 2 } as const

const InstagramSign = () => (
  <svg aria-hidden="true" {...drawing} width="19" height="19">
    <rect x="3" y="3" width="18" height="18" rx="5.5" />
    <circle cx="12" cy="12" r="4" />
    <circle cx="17.5" cy="6.5" r="1.25" fill="currentColor" stroke="none" />
  </svg>
)
const RubikaSign = () => (
  <svg aria-hidden="true" {...drawing} width="20" height="20" strokeLinejoin="round">
    <path d="M12 2.8 20 7.4v9.2l-8 4.6-8-4.6V7.4Z" />
    <path d="M12 8.2 15.4 10v4L12 15.8 8.6 14v-4Z" fill="currentColor" stroke="none" />
  </svg>
)

interface Look {
  name: TextKey
  /**
   * A CSS colour for the square. It must be dark enough for the white sign on it.
   */
  tint: string
  sign: ReactNode
}

/**
 * `satisfies` checks the entries without widening the keys to `string`, which would make
 * `ShareWay` accept any text.
 */
const WAYS = {
  telegram: { name: 'invite.ch.telegram', tint: '#2aabee', sign: <Send size={20} /> },
  rubika: { name: 'invite.ch.rubika', tint: '#7a4be0', sign: <RubikaSign /> },
  whatsapp: { name: 'invite.ch.whatsapp', tint: '#25d366', sign: <MessageCircle size={20} /> },
  instagram: { name: 'invite.ch.instagram', tint: '#e1306c', sign: <InstagramSign /> },
  sms: { name: 'invite.ch.sms', tint: 'var(--kv-brand)', sign: <MessageSquareText size={20} /> },
  copy: { name: 'invite.copy', tint: 'var(--kv-brand)', sign: <Link2 size={20} /> },
  save: { name: 'level.share.to.save', tint: 'var(--kv-brand)', sign: <Download size={20} /> },
  more: { name: 'invite.ch.more', tint: 'var(--kv-ink-muted)', sign: <Ellipsis size={20} /> },
} as const satisfies Record<string, Look>

/** The apps to share to, and the other actions for a shared item. */
export type ShareWay = keyof typeof WAYS

interface ShareTileProps extends Omit<ComponentProps<'button'>, 'type' | 'children'> {
  way: ShareWay
  /**
   * Shows a check instead of the sign, unless `busy` is also set.
   */
  done?: boolean
  /**
   * Shows a spinner, but doesn't block presses; the caller passes `disabled` for that.
   */
  busy?: boolean
}

/** The tile of one way to share, in the colours of its target. */
export function ShareTile({ way, done, busy, className, ...rest }: ShareTileProps) {
  const t = useT()
  const { name, tint, sign } = WAYS[way]
  return (
    <PlainButton
      {...rest}
      feel="select"
      className={cn(
        'flex min-w-min max-w-16 flex-1 flex-col items-center gap-1.5 transition-transform duration-150 ease-kv active:scale-95 disabled:opacity-45',
        className,
      )}
      style={{ '--tint': tint } as CSSProperties}
    >
      <span className="grid size-12 place-items-center rounded-2xl bg-(--tint) bg-sheen text-white">
        {busy ? <Spinner size={18} /> : done ? <Check aria-hidden="true" size={20} /> : sign}
      </span>
      <span className="tiny max-w-full text-balance text-center leading-tight">{t(name)}</span>
    </PlainButton>
  )
}
