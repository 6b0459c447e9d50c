/*
 * Draws a row of reward tiles, one for each rung, with a line behind them that is filled as far as
 * the user has come. InviteLadder compares `invited` with each rung's `at` and derives from that
 * the current tile, the filled length and each tile's state. InviteRungTile then only draws the
 * state it is given. After mounting, the row looks for the tile marked `data-here` and scrolls it
 * to the middle.
 */
import { Check, Lock, Repeat } from 'lucide-react'
import { type ReactNode, useEffect, useRef } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { InviteRewardIcon, InviteRewardText } from './InviteReward'
import { DEFAULT_INVITE_LADDER, type InviteReward, type InviteRung, type LadderTail } from './inviteStore'

/** Distance between the centres of two rungs, in px. */
const STEP = 88
/**
 * Width of a tile in px. With the 12 px gap of the row it must add up to STEP (76 + 12 = 88), or
 * the line behind the tiles misses their centres.
 */
const TILE = 76

interface InviteLadderProps {
  /** How many invited friends have met the conditions. */
  invited: number
  /**
   * Must be in ascending order of `at`: the first unreached rung and the count of reached ones are
   * both used as positions in the row.
   */
  rewards?: readonly InviteRung[]
  /**
   * A reward that repeats after the last rung. With null, the ladder ends at its last rung.
   */
  tail?: LadderTail | null
}

/** The rewards for each number of invited friends, and the user's progress. */
export function InviteLadder({ invited, rewards = DEFAULT_INVITE_LADDER, tail = null }: InviteLadderProps) {
  const t = useT()
  const num = useNum()
  const strip = useRef<HTMLDivElement>(null)
  // Rungs at 1, 3 and 5 with 3 invited give `next` 2, `here` 2 and `done` 2. When no rung is left,
  // `next` is -1 and `here` moves to the tail's tile, or stays on the last rung if there is no
  // tail.
  const next = rewards.findIndex(({ at }) => at > invited)
  const here = next < 0 ? rewards.length - (tail ? 0 : 1) : next
  const done = rewards.filter(({ at }) => at <= invited).length
  // Index of the last tile, and so the number of steps between the first and last centres. The
  // filled line ends half a step past the last reached rung: 2 done gives 1.5 * 88 = 132 px.
  // Without a tail, the cap at `last` stops it from sticking out once all are reached.
  const last = rewards.length - (tail ? 0 : 1)

  useEffect(() => {
    // The difference between the two centres is the distance to scroll: a tile at x 400, 76 wide,
    // in a row at x 0, 360 wide, gives 400 + 38 - 180 = 258. Both refs are empty when the ladder
    // renders nothing.
    const [rung, row] = [strip.current?.querySelector('[data-here]'), strip.current].map((element) => element?.getBoundingClientRect())
    // Scrolls only the row, not the page around it.
    if (rung && row) strip.current!.scrollBy({ left: rung.x + rung.width / 2 - row.x - row.width / 2 })
  }, [])

  // This server pays the same for each friend.
  if (!rewards.length && !tail) return null
  return (
    <section>
      <header className="flex flex-wrap items-baseline justify-between gap-x-3 px-1 pb-3">
        <h3 className="h3">{t('invite.ladder')}</h3>
        <span className="tiny shrink-0 text-ink-muted">
          {invited ? t('invite.ladder.at', { n: num(invited) }) : t('invite.ladder.start')}
        </span>
      </header>
      <Scroller ref={strip} className="-mx-5 px-5">
        <ol className="relative flex w-max gap-3">
          <li
            aria-hidden="true"
            className="absolute top-6.5 border-line-strong border-t-2 border-dashed"
            style={{ insetInlineStart: TILE / 2, width: last * STEP }}
          />
          {done > 0 && (
            <li
              aria-hidden="true"
              className="absolute top-6.5 h-0.5 bg-brand"
              style={{ insetInlineStart: TILE / 2, width: Math.min(done - 0.5, last) * STEP }}
            />
          )}
          {rewards.map((rung, k) => (
            <InviteRungTile
              key={rung.at}
              reward={rung}
              here={k === here}
              state={rung.at <= invited ? 'done' : k === here ? 'here' : 'locked'}
              label={t('invite.ladder.n', { n: num(rung.at) })}
            />
          ))}
          {tail && (
            <InviteRungTile
              reward={tail}
              here={here === rewards.length}
              state={here === rewards.length ? 'here' : 'locked'}
              label={t('invite.ladder.every', { n: num(tail.every) })}
              glyph={<Repeat size={17} />}
            />
          )}
        </ol>
      </Scroller>
    </section>
  )
}

interface InviteRungTileProps {
  reward: { kind: InviteReward; amount?: number }
  /** The rung to which the row scrolls at first. */
  here: boolean
  /**
   * Decides the look. It is separate from `here`, because on a finished ladder without a tail the
   * last rung is both `here` and 'done'.
   */
  state: 'done' | 'here' | 'locked'
  label: string
  /**
   * Replaces the reward icon or the lock, but not the check mark of a reached rung.
   */
  glyph?: ReactNode
}

/**
 * `here` becomes undefined rather than false in `data-here`, since React would write "false" as a
 * value and the selector of the row would then match the first tile.
 */
function InviteRungTile({ reward, here, state, label, glyph }: InviteRungTileProps) {
  const t = useT()
  return (
    <li
      data-here={here || undefined}
      aria-current={here ? 'step' : undefined}
      className={cn('relative flex shrink-0 flex-col items-center gap-0.5 text-center', state === 'locked' && 'text-ink-faint')}
      style={{ width: TILE }}
    >
      <span className="relative mb-1.5 grid h-13 place-items-center">
        <span
          className={cn(
            'grid size-11 place-items-center rounded-full',
            state === 'done' && 'bg-brand text-on-brand',
            state === 'here' && 'size-13 border-3 border-brand bg-surface text-brand shadow-glow-brand',
            state === 'locked' && 'border-[1.5px] border-line-strong border-dashed bg-surface-2',
          )}
        >
          {state === 'done' ? (
            <Check size={20} />
          ) : (
            (glyph ?? (state === 'here' ? <InviteRewardIcon reward={reward} /> : <Lock size={16} />))
          )}
        </span>
        {state === 'here' && (
          <span className="tiny -bottom-1.5 absolute rounded-full bg-brand px-2 font-bold text-on-brand leading-[1.6]">
            {t('invite.ladder.next')}
          </span>
        )}
      </span>
      <span className="tiny font-bold">{label}</span>
      <InviteRewardText reward={reward} className="tiny leading-tight" />
    </li>
  )
}
