import { useEffect, useEffectEvent, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { AnimatePresence } from '#/ui/kit/animation/AnimatePresence'
import { motion } from '#/ui/kit/animation/motion'
import { T } from '#/ui/kit/animation/transitions'
import { Button } from '#/ui/kit/buttons/Button'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useWhenFree, whenFree } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { PrizeArt } from '../celebrations/PrizeArt'
import { PageDots } from '../PageDots'
import { BadgeArt } from './BadgeArt'
import { useBadgeStore } from './badgeStore'
import { markBadgesSeen } from './badgeSync'
import { type BadgeDef, badgeArtUrl, badgeById, badgesFor, earnedCount } from './badges'
import { RarityChip } from './RarityChip'

/** This many new badges show in a sheet. Fewer show as single notices. */
const MANY = 3

/** Where a tap on a badge's notice leads. The notice about the first match suggests saying hello, so it leads to the conversations. */
const getBadgeRoute = ({ id }: BadgeDef) => (id === 'match-1' ? '/messages' : '/me/badges')

/** Announces new badges. */
export const NewBadges = () => (
  <>
    <NewBadgeToasts />
    <NewBadgesSheet />
  </>
)

export function NewBadgeToasts() {
  const t = useT()
  const pick = usePick()
  const navigate = useNavigate()
  const count = useBadgeStore(({ fresh }) => fresh.length)
  const announceBadge = useEffectEvent(() => {
    const badge = badgeById(useBadgeStore.getState().takeFresh())
    if (!badge) return
    void markBadgesSeen([badge.id])
    haptic('reward')
    pushAlert({
      id: `badge-${badge.id}`,
      title: t('badge.won', { name: pick(badge.name) }),
      body: pick(badge.won),
      tone: 'gold',
      toy: badgeArtUrl(badge.id),
      ms: 3200,
      onPress: () => navigate(getBadgeRoute(badge)),
    })
  })
  useEffect(() => (count > 0 && count < MANY ? whenFree('badgeNotice', () => announceBadge()) : undefined), [count])
  return null
}

export function NewBadgesSheet() {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const navigate = useNavigate()
  const fresh = useBadgeStore((badges) => badges.fresh)
  const earned = useBadgeStore((badges) => badges.earned)
  /** Stays unchanged while the sheet closes. */
  const [queue, setQueue] = useState<readonly BadgeDef[]>([])
  const [isShowing, setShowing] = useState(false)
  const [index, setIndex] = useState(0)
  /** After the user has closed the sheet, it stays closed until all new badges have been announced. */
  const [closed, setClosed] = useState(false)
  if (closed && !fresh.length) setClosed(false)

  const known = fresh.flatMap((id) => badgeById(id) ?? [])
  const wants = !closed && known.length >= MANY
  const isTurn = useWhenFree('badgeSheet', isShowing || wants)
  const begins = isTurn && wants && !isShowing
  const showKnownBadges = useEffectEvent(() => {
    // Preloads the pictures.
    for (const { id } of known) new Image().src = badgeArtUrl(id) ?? ''
    setQueue(known)
    setIndex(0)
    setShowing(true)
    haptic('reward')
  })
  useEffect(() => {
    if (begins) showKnownBadges()
  }, [begins])

  const badge = queue[index]
  const isLast = index + 1 >= queue.length

  function closeSheet(path?: string): void {
    void markBadgesSeen(queue.map(({ id }) => id))
    setClosed(true)
    setShowing(false)
    if (path) navigate(path)
  }

  if (!badge) return null
  return (
    <Sheet
      open={isShowing && isTurn}
      onClose={() => closeSheet()}
      title={queue.length === 1 ? t('badge.new.one') : t('badge.new.many', { n: num(queue.length) })}
      header={
        <PrizeArt key={badge.id} tone="gold" confetti="stars">
          <BadgeArt badge={badge} size={152} eager />
        </PrizeArt>
      }
      footer={
        <div data-fresh={index} className="flex flex-col gap-1">
          <Button
            block
            size="lg"
            variant="gold"
            onClick={() => {
              if (isLast) return closeSheet()
              haptic('reward')
              setIndex(index + 1)
            }}
          >
            {t(isLast ? 'badge.new.done' : 'badge.new.next')}
          </Button>
          {!isLast && (
            <Button block variant="ghost" onClick={() => closeSheet('/me/badges')}>
              {t('badge.new.skip')}
            </Button>
          )}
        </div>
      }
    >
      <div className="flex flex-col items-center gap-4 pt-8">
        <AnimatePresence mode="wait" initial={false}>
          <motion.div
            key={badge.id}
            className="flex flex-col items-center gap-2 text-center"
            initial={{ opacity: 0, scale: 0.9, y: 6 }}
            animate={{ opacity: 1, scale: 1, y: 0 }}
            exit={{ opacity: 0, scale: 0.96, y: -6 }}
            transition={T.enter}
          >
            <h3 className="h1">{pick(badge.name)}</h3>
            <p className="body line-clamp-2 text-balance text-ink-muted">{pick(badge.won)}</p>
            <RarityChip rarity={badge.rarity} />
          </motion.div>
        </AnimatePresence>
        {queue.length > 1 && <PageDots index={index} count={queue.length} />}
        <p className="tiny text-ink-muted">
          {t('badge.new.all')} · {t('badge.new.count', { a: num(earnedCount(earned)), b: num(badgesFor(earned).length) })}
        </p>
      </div>
    </Sheet>
  )
}
