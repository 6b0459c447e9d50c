import { Check, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { agoLabel } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import { numberOf, textOf } from '#/lib/readFields'
import { opened } from '#/messages/store/firstMessages'
import { useMessages, useThread } from '#/messages/store/messagesStore'
import { syncThread } from '#/messages/store/receive/readMessages'
import { usePost } from '#/posts/loadPost'
import { PostPicture } from '#/posts/PostPicture'
import { GiftArt } from '#/rewards/gifts/GiftArt'
import { giftById } from '#/rewards/gifts/gifts'
import { ToyArt } from '#/rewards/ToyArt'
import { Avatar } from '#/ui/identity/Avatar'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { TONES } from '#/ui/kit/tones'
import { rowTone } from './display'
import { FollowBackButton } from './FollowBackButton'
import type { FoldedEntry } from './foldNotifications'
import { hasExpired, type NotificationItem, notifPostId } from './notificationItem'
import { notificationText, splitLine, translateLine } from './notificationText'
import { notificationSpec } from './registry'
import { useStillOffered } from './stillOffered'

interface NotificationRowProps {
  entry: FoldedEntry
  now: number
  onOpen: (entry: FoldedEntry) => void
  onSeen: (entry: FoldedEntry) => void
  onRemove: (entry: FoldedEntry) => void
  /** Called with the conversation whose request the user has just accepted. */
  onAccepted: (threadId: number) => void
}

export function NotificationRow(props: NotificationRowProps) {
  const { entry, now, onOpen } = props
  const { head, actors, total, at, seen } = entry
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const text = notificationText(head, locale, now)
  const several = actors.length > 1
  const title = several ? (notificationSpec(head.type).many ?? text.title) : text.title
  const vars = several ? { ...text.vars, name: actors[0]!.name, n: num(total - 1) } : text.vars
  const ago = agoLabel(at, now, locale)
  const isOffered = useStillOffered(head)
  // The second line says what is possible now, so it is left out once that has ended.
  const body = isOffered && !hasExpired(head, now) && text.body ? translateLine(locale, text.body, text.vars) : undefined
  const replies = head.type === 'post.comment' || head.type === 'comment.reply'

  return (
    <article
      className={cn(
        TONES[rowTone(text.tone)],
        // Rows below the screen aren't rendered until they come near.
        'relative flex min-h-[70px] items-center gap-3 overflow-hidden rounded-card px-3 py-2.5 [contain-intrinsic-size:auto_70px] [content-visibility:auto]',
        !seen && 'lit-start inset-ring inset-ring-line bg-surface shadow-elev-1',
      )}
    >
      <Face entry={entry} avatar={text.avatar} name={text.name} />
      <PlainButton
        className="min-w-0 flex-1 text-start outline-none after:absolute after:inset-0 after:rounded-card after:-outline-offset-2 focus-visible:after:outline-2 focus-visible:after:outline-brand"
        feel="select"
        onClick={() => onOpen(entry)}
      >
        <span className="small line-clamp-2 font-medium text-ink">
          <Line text={translateLine(locale, title, vars)} bold={vars?.name} />
        </span>
        <span className="tiny mt-0.5 flex items-center gap-1.5 text-ink-muted">
          {!seen && <i className="size-[7px] shrink-0 rounded-full bg-tone" />}
          {several && <AvatarGroup items={actors.map(({ avatar }) => ({ src: avatar }))} total={total} size={26} className="me-0.5" />}
          {replies && <b className="shrink-0 text-brand">{t('notifications.act.reply')}</b>}
          {body && (
            // A notice by the team opens nothing, so its whole text is here.
            <span {...langAndDir(body)} className={head.type === 'system.notice' ? 'min-w-0 wrap-anywhere' : 'truncate'}>
              {body}
            </span>
          )}
          {(replies || body) && <span aria-hidden="true">·</span>}
          <span className="shrink-0">{ago}</span>
        </span>
      </PlainButton>
      <End {...props} isOffered={isOffered} />
    </article>
  )
}

/** Names and other inserted words keep their own writing direction. `bold` is the name to highlight. */
const Line = ({ text, bold }: { text: string; bold?: string }): ReactNode =>
  splitLine(text).map((piece, k) =>
    piece.own ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the piece
      <bdi key={k} {...langAndDir(piece.text)} className={cn(piece.text === bold && 'font-bold')}>
        {piece.text}
      </bdi>
    ) : (
      piece.text
    ),
  )

function Face({ entry: { head, actors }, avatar, name }: { entry: FoldedEntry; avatar?: string; name?: string }) {
  const { icon: Icon, thing } = notificationSpec(head.type)
  if (name && actors.length < 2)
    return (
      <span className="relative shrink-0">
        <Avatar src={avatar} size={48} />
        <span
          aria-hidden="true"
          className="-end-1 -bottom-[3px] absolute grid size-[21px] place-items-center rounded-full bg-tone text-ground ring-[2.5px] ring-ground"
        >
          <Icon size={12} strokeWidth={2.5} />
        </span>
      </span>
    )
  return (
    <span aria-hidden="true" className="grid size-12 shrink-0 place-items-center rounded-full bg-tone-soft text-tone">
      <ToyArt src={thing?.(head.params)} size={38} fallback={<Icon size={22} />} />
    </span>
  )
}

/** Buttons for what can be done at once, or a small picture of the notification's subject. */
function End({ entry, isOffered, onOpen, onSeen, onRemove, onAccepted }: NotificationRowProps & { isOffered: boolean }) {
  const t = useT()
  const { head, actors } = entry
  const [actor] = actors
  switch (head.type) {
    case 'people.follow':
    case 'referral.joined':
      return actor && actors.length === 1 ? <FollowBackButton actor={actor} onDone={() => onSeen(entry)} /> : null
    case 'message.request': {
      const threadId = numberOf(Number(head.params.threadId))
      if (!threadId) return null
      return <RequestButtons threadId={threadId} onRemove={() => onRemove(entry)} onAccepted={() => onAccepted(threadId)} />
    }
    case 'reward.granted':
      return head.params.claimed ? null : (
        <Button variant="gold" size="sm" className="z-1" onClick={() => onOpen(entry)}>
          {t('notifications.act.claim')}
        </Button>
      )
    case 'turn.yours':
    case 'game.invite':
      return !isOffered ? null : (
        <Button variant="primary" size="sm" className="z-1" onClick={() => onOpen(entry)}>
          {t('notifications.act.play')}
        </Button>
      )
    default:
      return <Thumbnail item={head} />
  }
}

interface RequestButtonsProps {
  threadId: number
  onRemove: () => void
  onAccepted: () => void
}

const { accept } = useMessages.getState()

function RequestButtons({ threadId, onRemove, onAccepted }: RequestButtonsProps) {
  const t = useT()
  const thread = useThread(threadId)
  const isNew = !!thread?.unread && !thread.last?.mine
  const isLoaded = !!thread?.messages.length
  useLoad(isNew && !isLoaded && (() => syncThread(threadId)), [threadId])
  // The user may have read or answered it in the conversation.
  if (!isNew || !isLoaded || opened(thread)) return null
  return (
    <span className="z-1 flex shrink-0 gap-1.5">
      <Button
        variant="primary"
        aria-label={t('notifications.act.accept')}
        className="px-3"
        icon={<Check size={20} />}
        onClick={() => {
          haptic('success')
          accept(threadId)
          onAccepted()
        }}
      />
      <Button aria-label={t('notifications.act.dismiss')} className="px-3" icon={<X size={18} />} onClick={onRemove} />
    </span>
  )
}

function Thumbnail({ item }: { item: NotificationItem }) {
  const post = usePost(notifPostId(item))
  const gift = item.type === 'gift.received' ? giftById(textOf(item.params.giftId)) : undefined
  if (post)
    return (
      <span className="pointer-events-none size-12 shrink-0">
        <PostPicture post={post} className="rounded-[13px]" />
      </span>
    )
  return gift ? <GiftArt gift={gift} size={46} /> : null
}
