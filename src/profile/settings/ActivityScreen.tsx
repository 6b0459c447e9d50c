import { Heart, type LucideIcon, MessageCircle, ThumbsUp, UserPlus, X } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { formatHourMinute } from '#/core/text/dates'
import { langAndDir } from '#/core/text/langAndDir'
import { type ActivityEntry, type ActivityKind, useActivities } from '#/people/activityLog'
import { Photo } from '#/ui/identity/Photo'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { cn } from '#/ui/kit/cn'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { QuietCity } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Screen } from '#/ui/kit/screens/Screen'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { ACTIVITY_FILTERS, type ActivityFilter, activityByDay } from './activityByDay'
import { PassedPeopleRow } from './PassedPeopleRow'

const KEPT = 300

const LIKE: [LucideIcon, string] = [Heart, 'bg-love-soft text-love']
const KINDS: Record<ActivityKind, [label: TextKey, Icon: LucideIcon, look: string]> = {
  'profile.like': ['activity.k.profileLike', ...LIKE],
  'profile.pass': ['activity.k.profilePass', X, 'bg-surface-3 text-ink-muted'],
  'profile.gift': ['activity.k.profileGift', Heart, 'bg-gold-soft text-gold'],
  'post.like': ['activity.k.postLike', ...LIKE],
  'post.comment': ['activity.k.postComment', MessageCircle, 'bg-brand-soft text-brand'],
  'comment.like': ['activity.k.commentLike', ThumbsUp, 'bg-love-soft text-love'],
  follow: ['activity.k.follow', UserPlus, 'bg-success-soft text-success'],
}

/** The last choice, for when the user returns from a person or post. */
let left: { key: string; filter: ActivityFilter } | null = null

/** The user's own likes, comments, gifts and follows. Only they can see this screen. */
export function ActivityScreen() {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const navigate = useNavigate()
  const { key } = useLocation()
  const [filter, setFilter] = useState<ActivityFilter>(left?.key === key ? left.filter : 'all')
  const days = activityByDay(useActivities(), filter, locale)
  return (
    <Screen ref={useScrollRestoration()} title={t('activity.title')}>
      <PassedPeopleRow />
      <Segmented
        label={t('activity.title')}
        value={filter}
        onChange={(next) => {
          setFilter(next)
          left = { key, filter: next }
        }}
        options={ACTIVITY_FILTERS.map((value) => ({ value, label: t(`activity.${value}`) }))}
      />
      {days.map(({ day, entries }) => (
        <ListGroup key={day} title={day}>
          {entries.map((entry) => (
            <ActivityRow key={entry.id} entry={entry} onOpen={entry.route ? () => navigate(entry.route!) : undefined} />
          ))}
        </ListGroup>
      ))}
      {!days.length && (
        <EmptyState
          drawing={<QuietCity />}
          title={t('activity.none')}
          text={t(filter === 'all' ? 'activity.none.sub' : 'activity.none.filtered')}
        />
      )}
      <p className="tiny px-1 text-center text-ink-muted">{t('activity.foot', { n: num(KEPT) })}</p>
    </Screen>
  )
}

function ActivityRow({ entry: { kind, subject, photo, at }, onOpen }: { entry: ActivityEntry; onOpen?: () => void }) {
  const t = useT()
  const locale = useLocale()
  const [label, Icon, look] = KINDS[kind]
  return (
    <PlainButton
      disabled={!onOpen}
      className="flex min-h-15.5 w-full items-center gap-3 px-3 py-2 text-start not-disabled:active:bg-fill"
      feel="select"
      onClick={() => onOpen?.()}
    >
      <span aria-hidden="true" className="relative size-11 shrink-0 rounded-[13px] bg-surface-3">
        {photo && <Photo src={photo} tiny className="rounded-[13px]" />}
        <span className={cn('absolute -end-1 -bottom-1 grid size-5 place-items-center rounded-full bg-surface ring-2 ring-ground')}>
          <span className={cn('grid size-full place-items-center rounded-full', look)}>
            <Icon size={11} strokeWidth={2.6} />
          </span>
        </span>
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate">
          <b>{t(label)}</b>
          {subject && (
            <span className="text-ink-muted">
              {' · '}
              <bdi {...langAndDir(subject)}>{subject}</bdi>
            </span>
          )}
        </span>
        <span className="tiny block text-ink-muted tabular-nums">{formatHourMinute(at, locale)}</span>
      </span>
    </PlainButton>
  )
}
