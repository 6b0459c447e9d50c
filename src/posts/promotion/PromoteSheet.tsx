import { BadgeCheck, ChartNoAxesColumn, Check, Clock, Eye, Heart, MessageCircle, Star, TrendingUp, Zap } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { serverNow } from '#/core/clock/serverClock'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useCount, useLocale, useNum, useT } from '#/core/i18n/hooks'
import { builtKey } from '#/core/i18n/translate'
import { useLoad } from '#/core/net/reading/useLoad'
import { isOperationUnsure, useOperation } from '#/core/net/writing/useOperation'
import { langAndDir } from '#/core/text/langAndDir'
import { codeWord, trackEvent } from '#/lib/analytics'
import { HOUR, MINUTE } from '#/lib/time'
import { useWinStore } from '#/rewards/celebrations/winStore'
import { Glare } from '#/ui/kit/animation/Glare'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { Badge } from '#/ui/kit/text/Badge'
import { useLastValue } from '#/ui/kit/useLastValue'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useCloseOnLeave } from '#/ui/navigation/navigation'
import { useCommentCount } from '../comments/reportedComments'
import { PostPicture } from '../PostPicture'
import type { Post } from '../post'
import { likesNow, usePostActions, viewsNow } from '../postActions'
import { useCachedPost } from '../postRecords'
import { closePromoteSheet, usePromoteSheet } from '../promoteSheetStore'
import {
  defaultPromotePlan,
  isPromoLive,
  type PostPromo,
  type PromotePlan,
  planReady,
  plansFor,
  promoEndFor,
  promoLeftMs,
  promoProgress,
  promotePlanById,
  usePromotedPosts,
} from '../promoteStore'
import { promoteSpanText, promoUntilText } from '../promoteTexts'
import { PromoteSteps } from './PromoteSteps'
import {
  formatPromoteSpan,
  loadPromotion,
  type PromotionStatus,
  payPromotionWithCredit,
  promoteCreditText,
  promotionOperation,
  usePromotionStore,
} from './promotionStore'

const NOTICE_MS = 5000
/** How many steps the post has completed, by the reason that blocks its promotion. */
const STEPS_DONE: Record<string, number> = { post_not_live: 0, post_in_review: 1, post_not_in_explore: 2 }

/** Returns a function that checks whether the post has been promoted, or has requested it, since now. */
function watchPromotion(post: number): () => boolean {
  const readStatus = () => ({
    until: usePromotedPosts.getState().promos[post]?.until ?? 0,
    pending: usePromotionStore.getState().byPost[post]?.pending,
  })
  const before = readStatus()
  return () => {
    const { until, pending } = readStatus()
    return until > Math.max(before.until, serverNow()) || (!!pending && !before.pending)
  }
}

/** Promotes one of the user's posts to the top of explore, for hours that the user has earned. */
export function PromoteSheet() {
  const post = useCachedPost(usePromoteSheet((sheet) => sheet.id))
  const last = useLastValue(post ?? null)
  return last && <Promotion key={last.id} post={last} open={!!post} />
}

function Promotion({ post, open }: { post: Post; open: boolean }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const all = usePromotedPosts((state) => state.plans)
  const promo = usePromotedPosts(({ promos }) => promos[post.id])
  const status = usePromotionStore(({ byPost }) => byPost[post.id])
  const isGone = usePromotionStore(({ gone }) => gone.includes(post.id))
  const [busy, setBusy] = useState(false)
  const [chosen, setChosen] = useState<string | null>(null)
  const now = useNow(open && MINUTE / 2)
  const close = () => busy || closePromoteSheet()
  // Also during a payment. Its result then comes as a notice.
  useCloseOnLeave(open, closePromoteSheet)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening begins with the usual plan
  useEffect(() => setChosen(null), [open, post.id])
  const { failed: isLost } = useLoad(open && (() => loadPromotion(post.id)), [post.id], { refreshes: true })

  const running = isPromoLive(promo, now) ? promo : null
  const plans = plansFor(all, promo, now)
  const longer = plans.find((offer) => planReady(offer) && offer.id !== running?.plan)
  const defaultPlan = running ? (longer?.id ?? running.plan) : defaultPromotePlan()
  const plan = promotePlanById(chosen ?? defaultPlan)
  const operation = promotionOperation(post.id, plan.id)
  const { isAsking, isUnsure } = useOperation(operation, open, true)
  const isCurrent = running?.plan === plan.id
  const blocked = status?.blocked ?? null
  const reason = isGone
    ? t('post.gone')
    : blocked
      ? (t(builtKey(`promote.blocked.${blocked.code}`)) ?? blocked.fa)
      : status && !status.storeReady
        ? t('promote.notReady')
        : null
  /** A request that waits for approval can't be changed. */
  const isOffered = !reason && !status?.pending
  const credit = status?.creditHours ?? 0
  const covered = credit > 0 && credit >= plan.hours
  const formatSpan = (hours: number) => formatPromoteSpan(hours, num, t)

  async function buyPromotion(): Promise<void> {
    haptic('medium')
    setBusy(true)
    const isStillHere = guardNavigation()
    const isPaid = watchPromotion(post.id)
    const isAccepted = await payPromotionWithCredit(post.id, plan.id)
    setBusy(false)
    // If only the response was lost, the reloaded promotion shows that the payment succeeded.
    if (!isAccepted && !isPaid()) {
      haptic('error')
      const notice = { id: 'promote.credit', tone: 'danger', ms: NOTICE_MS } as const
      if (!isOperationUnsure(operation)) return pushAlert({ ...notice, title: t('promote.credit.failed') })
      // The sheet says it itself if it is still open.
      if (usePromoteSheet.getState().id === post.id) return
      return pushAlert({ ...notice, title: t('promote.title'), body: t('promote.credit.unsure') })
    }
    setChosen(null)
    trackEvent('post_promote', { plan: codeWord(plan.id), hours: plan.hours, upgrade: !!running, credit: true })
    haptic('reward')
    const isWaiting = !!usePromotionStore.getState().byPost[post.id]?.pending
    if (isWaiting) return pushAlert({ id: 'promote.request', tone: 'success', title: t('promote.request.sent'), ms: NOTICE_MS })
    const until = usePromotedPosts.getState().promos[post.id]?.until ?? serverNow() + plan.hours * HOUR
    if (!isStillHere()) return pushAlert({ id: 'promote.done', tone: 'success', title: t('win.promote.title'), ms: NOTICE_MS })
    closePromoteSheet()
    useWinStore.getState().show({ kind: 'promote', hours: plan.hours, until, postId: post.id, art: post.src || null })
  }

  const footer =
    !isOffered || isCurrent ? (
      <Button size="lg" block onClick={closePromoteSheet}>
        {t(reason ? 'promote.gotIt' : 'promote.ok')}
      </Button>
    ) : (
      <>
        {isUnsure ? (
          <p role="alert" className="small pb-2 text-center text-balance text-danger">
            {t('promote.credit.unsure')}
          </p>
        ) : (
          status &&
          !covered && (
            <p className="small pb-2 text-center text-balance text-ink-muted">
              {t(credit ? 'promote.credit.short' : 'promote.credit.zero')}
            </p>
          )
        )}
        <Button
          variant="primary"
          size="lg"
          block
          className="relative overflow-hidden"
          loading={busy || isAsking}
          disabled={!status || !(covered || isUnsure)}
          trailing={<span className="font-normal opacity-80">{formatSpan(plan.hours)}</span>}
          onClick={buyPromotion}
        >
          {t(busy ? 'promote.paying' : 'promote.cta.credit')}
          {covered && <Glare key={plan.id} color="rgb(255 255 255 / 0.35)" duration={640} />}
        </Button>
      </>
    )

  return (
    <Sheet open={open} onClose={close} title={t('promote.title')} size={0.9} tone="grouped" footer={footer}>
      <div className="flex flex-col gap-4">
        <Subject post={post} />
        {isLost && !status && !isGone && <OfflineState inline onRetry={() => loadPromotion(post.id)} />}
        {/* Nobody sees the post while one of the steps is missing. */}
        {running?.since && !(blocked && blocked.code in STEPS_DONE) && <Running promo={running} since={running.since} now={now} />}
        {reason && <Blocked code={blocked?.code} why={reason} />}
        {status && !reason && <Review status={status} />}
        {isOffered && (
          <section className={cn(!status && 'pointer-events-none opacity-45')}>
            <h3 className="small px-1 pb-2 font-bold text-ink-muted">{t(running ? 'promote.pick.longer' : 'promote.pick')}</h3>
            <Card className="divide-y divide-line overflow-hidden">
              {plans.map((offer) => (
                <PlanRow
                  key={offer.id}
                  plan={offer}
                  chosen={offer.id === plan.id}
                  current={running?.plan === offer.id}
                  best={!!offer.best && !running}
                  until={promoUntilText(promoEndFor(offer, promo, now), locale, t, now)}
                  // The plan can't change during a payment, because the response refers to the chosen one.
                  onChoose={() => busy || setChosen(offer.id)}
                />
              ))}
            </Card>
          </section>
        )}
        {isOffered && !isCurrent && credit > 0 && (
          <Card className={cn('flex items-center gap-3 p-4', covered && 'inset-ring-2 inset-ring-gold-metal')}>
            <IconTile tone="gold">{covered ? <Check size={19} strokeWidth={2.6} /> : <Zap size={19} />}</IconTile>
            <span className="min-w-0 flex-1">
              <b className="h3 block">{t('promote.credit.have', { n: promoteCreditText(credit, num, t) })}</b>
              {covered && (
                <span className="tiny text-ink-muted">
                  {t('promote.credit.pay')} ·{' '}
                  {credit > plan.hours
                    ? t('promote.credit.left', { n: promoteCreditText(credit - plan.hours, num, t) })
                    : t('promote.credit.none')}
                </span>
              )}
            </span>
          </Card>
        )}
        {!reason && !running && (
          <ul className="flex flex-col gap-3 px-1">
            <Gain icon={<TrendingUp size={18} className="mirror" />} text={t('promote.get.top')} />
            <Gain icon={<BadgeCheck size={18} />} text={t('promote.get.badge')} />
            <Gain icon={<ChartNoAxesColumn size={18} />} text={t('promote.get.stats')} />
          </ul>
        )}
        {!reason && <p className="tiny px-1 text-ink-muted">{t('promote.labelled')}</p>}
      </div>
    </Sheet>
  )
}

/** The post to promote, with its counts. */
function Subject({ post }: { post: Post }) {
  const t = useT()
  const count = useCount()
  const views = usePostActions((done) => viewsNow(done, post))
  const likes = usePostActions((done) => likesNow(done, post))
  const comments = useCommentCount(post)
  const figures = [
    { Icon: Eye, value: views },
    { Icon: Heart, value: likes },
    { Icon: MessageCircle, value: comments },
  ]
  return (
    <Card className="flex items-center gap-3 p-3">
      <PostPicture post={post} className="h-16 w-13 shrink-0 rounded-xl" />
      <span className="min-w-0 flex-1">
        <b {...langAndDir(post.caption)} className="h3 block w-fit max-w-full truncate">
          {post.caption || t('promote.thisPost')}
        </b>
        <span className="small flex gap-4 text-ink-muted tabular-nums">
          {figures.map(({ Icon, value }, k) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: their order never changes
            <span key={k} className="flex items-center gap-1">
              <Icon aria-hidden="true" size={14} />
              {count(value)}
            </span>
          ))}
        </span>
      </span>
    </Card>
  )
}

/** The promotion's gains so far, and the time left. */
function Running({ promo, since, now }: { promo: PostPromo; since: NonNullable<PostPromo['since']>; now: number }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const stats = [
    { Icon: Eye, label: t('promote.stat.views'), value: since.views },
    { Icon: Heart, label: t('promote.stat.likes'), value: since.likes },
    { Icon: MessageCircle, label: t('promote.stat.comments'), value: since.comments },
  ]
  return (
    <Card className="flex flex-col gap-3 p-4">
      <div className="flex items-center gap-2">
        <span aria-hidden="true" className="size-2 rounded-full bg-live" />
        <h3 className="h3 min-w-0 flex-1">{t('promote.running')}</h3>
        <Badge tone="love">{formatPromoteSpan(promotePlanById(promo.plan).hours, num, t)}</Badge>
      </div>
      <div>
        <span className="tiny text-ink-muted">{t('promote.left')}</span>
        <p className="h1">{promoteSpanText(promoLeftMs(promo, now), num, t)}</p>
        <p className="small text-ink-muted">{promoUntilText(promo.until, locale, t, now)}</p>
      </div>
      <div aria-hidden="true" className="h-1.5 overflow-hidden rounded-full bg-surface-3">
        <div className="h-full rounded-full bg-cosmic" style={{ width: `${(1 - promoProgress(promo, now)) * 100}%` }} />
      </div>
      <div className="grid grid-cols-3 gap-2">
        {stats.map(({ Icon, label, value }) => (
          <div key={label} className="rounded-field bg-fill px-3 py-2 text-center">
            <Icon aria-hidden="true" size={16} className="mx-auto text-brand" />
            <b className="h2 block tabular-nums">{num(value)}</b>
            <span className="tiny text-ink-muted">{label}</span>
          </div>
        ))}
      </div>
      <p className="tiny text-ink-muted">{t('promote.since')}</p>
    </Card>
  )
}

/** Why the post can't be promoted yet, and which steps are missing. */
function Blocked({ code = '', why }: { code?: string; why: string }) {
  const t = useT()
  const title = { post_not_in_explore: t('promote.notYet.explore'), post_in_review: t('promote.notYet.review') }[code]
  const done = STEPS_DONE[code]
  return (
    <Card className="flex flex-col items-center gap-2 p-5 text-center">
      <IconTile tone="warning" className="mb-1 size-14 rounded-full">
        <Clock size={26} />
      </IconTile>
      {title && <h3 className="h2">{title}</h3>}
      <p className="text-ink-muted">{why}</p>
      {done !== undefined && (
        <div className="mt-3 w-full">
          <PromoteSteps done={done} label={title ?? why} />
        </div>
      )}
    </Card>
  )
}

/** Explains that the promotion starts once the post is approved. */
function Review({ status: { review, reviewHours, pending } }: { status: PromotionStatus }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  if (pending) {
    const title = t('promote.pending.title', { n: formatPromoteSpan(pending.hours, num, t) })
    return (
      <Card className="flex flex-col gap-4 p-4">
        <h3 className="h3 text-center">{title}</h3>
        <PromoteSteps done={2} label={title} />
        {pending.reviewBy !== null && (
          <p className="small flex justify-between text-ink-muted">
            {t('promote.pending.deadline')}
            <b className="text-ink">{promoUntilText(pending.reviewBy, locale, t)}</b>
          </p>
        )}
      </Card>
    )
  }
  if (!review) return null
  return (
    <Card className="p-4">
      <h3 className="h3">{t('promote.review.title')}</h3>
      <p className="small text-ink-muted">{t('promote.review.body', { h: num(reviewHours) })}</p>
    </Card>
  )
}

interface PlanRowProps {
  plan: PromotePlan
  chosen: boolean
  /** The plan of the running promotion. */
  current: boolean
  best: boolean
  until: string
  onChoose: () => void
}

function PlanRow({ plan, chosen, current, best, until, onChoose }: PlanRowProps) {
  const t = useT()
  const num = useNum()
  return (
    <PlainButton
      aria-pressed={chosen}
      disabled={!planReady(plan) && !current}
      className={cn(
        'flex min-h-15 w-full items-center gap-3 px-4 py-2 text-start transition disabled:opacity-45',
        chosen && 'bg-brand-soft',
      )}
      feel="select"
      onClick={onChoose}
    >
      <span
        aria-hidden="true"
        className={cn(
          'grid size-6 shrink-0 place-items-center rounded-full',
          chosen || current ? 'bg-brand text-on-brand' : 'inset-ring-2 inset-ring-line-strong',
        )}
      >
        {(chosen || current) && <Check size={14} strokeWidth={3} />}
      </span>
      <span className="min-w-0 flex-1">
        <b className="h3 block">{formatPromoteSpan(plan.hours, num, t)}</b>
        <span className="tiny text-ink-muted">{current ? t('promote.current') : until}</span>
      </span>
      {best && (
        <Badge tone="gold" icon={<Star size={12} fill="currentColor" />}>
          {t('promote.best')}
        </Badge>
      )}
    </PlainButton>
  )
}

const Gain = ({ icon, text }: { icon: ReactNode; text: string }) => (
  <li className="flex items-center gap-3">
    <IconTile>{icon}</IconTile>
    {text}
  </li>
)
