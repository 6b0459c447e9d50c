import { CalendarCheck, ChevronDown, Gamepad2, Share2, UserPlus } from 'lucide-react'
import { type CSSProperties, type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { nextTierLevel, TIER_SPAN, TIERS, tierOf } from '#/core/rules/levelTiers'
import { useHasSession } from '#/core/session/tokens'
import { playSfx } from '#/core/sound/sfx'
import { isQuietNow } from '#/notifications/notificationsStore'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { levelOf, TOP_LEVEL, useProgressStore, XP_AWARDS } from '#/rewards/level/progressStore'
import { ToyArt } from '#/rewards/ToyArt'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { LevelShareSheet } from './LevelShareSheet'
import { LEVEL_ART } from './levelCard'
import './levelSheet.css'

interface LevelSheetProps {
  open: boolean
  onClose: () => void
  /** The level that was just reached, to be celebrated. */
  hail?: number | null
  onPlay: () => void
  onMissions: () => void
}

/** The user's level, the next one, and how to get there. */
export function LevelSheet({ open, onClose, hail = null, onPlay, onMissions }: LevelSheetProps) {
  const t = useT()
  const num = useNum()
  const { level, into, need } = levelOf(useProgressStore(({ xp }) => xp))
  const [sharing, setSharing] = useState(false)
  const maxed = level >= TOP_LEVEL
  const tier = tierOf(level)
  const tierName = t(`level.tier.${TIERS[tier - 1]!}`)
  const next = nextTierLevel(level)

  useEffect(() => {
    if (!open) return setSharing(false)
    if (!hail) return
    if (!isQuietNow()) {
      haptic('success')
      playSfx('unlock')
    }
    celebrate('stars')
  }, [open, hail])

  return (
    <>
      <Sheet tall open={open} onClose={onClose} title={hail ? t('level.up.title', { n: num(hail) }) : t('level.title')}>
        <div className="flex flex-col gap-5">
          <div
            className="level-hero relative isolate grid place-items-center overflow-hidden rounded-card bg-surface-2 py-6"
            style={{ '--a': `var(--kv-tier-${tier}-a)`, '--b': `var(--kv-tier-${tier}-b)` } as CSSProperties}
          >
            <img src={LEVEL_ART.hero} alt="" draggable={false} className="level-scene" />
            <span aria-hidden="true" className="level-scene is-tint" style={{ maskImage: `url(${LEVEL_ART.hero})` }} />
            <LevelRing share={maxed ? 1 : into / need}>
              <LevelBadge key={`${hail}.${level}`} level={level} size={120} className={hail ? 'level-pop' : undefined} />
            </LevelRing>
          </div>

          <div className="text-center">
            {maxed ? (
              <>
                <p className="h2">{t('quiz.maxed')}</p>
                <p className="text-ink-muted">{t('level.tier.now', { name: tierName })}</p>
              </>
            ) : (
              <>
                <p className="flex items-baseline justify-center gap-1.5">
                  <b className="level-missing tabular-nums">{num(need - into)}</b>
                  <span className="h3">
                    {t('level.xp')} {t('level.toLevel', { n: num(level + 1) })}
                  </span>
                </p>
                <bdi dir="ltr" className="small text-ink-muted tabular-nums">
                  {num(into)} / {num(need)}
                </bdi>
              </>
            )}
            {hail && (
              <p className="mt-3 text-balance rounded-field bg-brand-soft px-4 py-3">
                {tierOf(hail) > tierOf(hail - 1) ? t('level.up.tier', { name: tierName }) : t('level.up.worn')}
              </p>
            )}
          </div>

          <div className="flex gap-2.5">
            <Button
              size="lg"
              variant={hail ? 'primary' : 'secondary'}
              className="flex-1 px-3"
              icon={<Share2 size={19} />}
              onClick={() => setSharing(true)}
            >
              {t('level.share')}
            </Button>
            <Button size="lg" className="flex-1 px-3" icon={<UserPlus size={19} />} onClick={openInviteSheet}>
              {t('level.invite')}
            </Button>
          </div>

          {!maxed && <Ways key={String(open)} missing={need - into} level={level} onPlay={onPlay} onMissions={onMissions} />}

          <section>
            <h3 className="h3 pb-2">{t('level.stones')}</h3>
            <ol className="flex items-center justify-between">
              {TIERS.map((stone, k) => (
                <li key={stone} aria-current={k + 1 === tier ? 'step' : undefined} aria-label={t(`level.tier.${stone}`)}>
                  <LevelBadge
                    level={k * TIER_SPAN + 1}
                    showNumber={false}
                    size={k + 1 === tier ? 38 : 30}
                    className={cn(k + 1 < tier && 'opacity-55', k + 1 > tier && 'opacity-35 grayscale')}
                  />
                </li>
              ))}
            </ol>
            <p className="small pt-2 text-center text-ink-muted">
              {next
                ? t('level.stone.next', { name: t(`level.tier.${TIERS[tier]!}`), n: num(next) })
                : t('level.tier.now', { name: tierName })}
            </p>
          </section>
        </div>
      </Sheet>
      <LevelShareSheet open={open && sharing} onClose={() => setSharing(false)} level={level} tierName={tierName} onLeave={onClose} />
    </>
  )
}

const RADIUS = 74
const LENGTH = 2 * Math.PI * RADIUS

/** The ring fills from empty, so that the progress is easy to see. */
function LevelRing({ share, children }: { share: number; children: ReactNode }) {
  const id = useId()
  const still = useReducedMotion()
  const arc = useRef<SVGCircleElement>(null)
  useEffect(() => {
    if (still) return
    const filling = arc.current?.animate([{ strokeDashoffset: LENGTH }, {}], {
      delay: 90,
      duration: 900,
      easing: 'cubic-bezier(0.22, 1, 0.36, 1)',
      fill: 'backwards',
    })
    return () => filling?.cancel()
  }, [still])
  return (
    <div className="relative grid size-41 place-items-center">
      <svg aria-hidden="true" viewBox="0 0 164 164" fill="none" strokeWidth="7" className="-rotate-90 absolute inset-0">
        <linearGradient id={id}>
          <stop stopColor="var(--kv-gold-bright)" />
          <stop offset="1" stopColor="var(--kv-brand)" />
        </linearGradient>
        <circle cx="82" cy="82" r={RADIUS} stroke="var(--kv-surface-3)" />
        {share > 0 && (
          <circle
            ref={arc}
            cx="82"
            cy="82"
            r={RADIUS}
            stroke={`url(#${id})`}
            strokeLinecap="round"
            strokeDasharray={LENGTH}
            strokeDashoffset={LENGTH * (1 - Math.min(1, share))}
          />
        )}
      </svg>
      {children}
    </div>
  )
}

/** Games pay differently. Winning a game of ludo for four brings the most. */
const MAX_XP = { ...XP_AWARDS, game: 80 }

interface WaysProps {
  /** Points needed for the next level. */
  missing: number
  level: number
  onPlay: () => void
  onMissions: () => void
}

function Ways({ missing, level, onPlay, onMissions }: WaysProps) {
  const t = useT()
  const num = useNum()
  const [open, setOpen] = useState(false)
  /** Without one, only games bring points. */
  const hasAccount = useHasSession()
  const ways = [
    { id: 'game', icon: <Gamepad2 size={20} />, onPick: onPlay },
    { id: 'mission', icon: null, onPick: onMissions },
    { id: 'daily', icon: <CalendarCheck size={20} />, onPick: undefined },
  ] as const
  return (
    <Card className="overflow-hidden">
      <ListRow
        title={t('level.how.title')}
        hint={t('level.how.sub')}
        trailing={<ChevronDown aria-hidden="true" size={20} className={cn('text-ink-faint transition-transform', open && 'rotate-180')} />}
        onClick={() => setOpen(!open)}
      />
      <div className={cn('level-ways', open && 'is-open')} inert={!open}>
        <div className="min-h-0">
          <p className="small text-pretty px-3 pt-1 pb-2 text-ink-muted">{t('level.how.intro', { n: num(missing), m: num(level + 1) })}</p>
          {ways.slice(0, hasAccount ? 3 : 1).map(({ id, icon, onPick }) => {
            const gain = MAX_XP[id]
            const count = Math.max(1, Math.ceil(missing / gain))
            const need = count === 1 ? t(`level.way.${id}.one`) : t(`level.way.${id}.many`, { n: num(count) })
            const each = t(`level.way.${id}.each`, { n: num(gain) })
            return (
              <ListRow
                key={id}
                icon={icon}
                lead={icon ? undefined : <ToyArt src="/toys/target.webp" size={38} fallback={null} />}
                title={t(`level.way.${id}`)}
                hint={`${each} · ${t('level.way.need', { count: need, n: num(level + 1) })}`}
                onClick={onPick}
              />
            )
          })}
        </div>
      </div>
    </Card>
  )
}
