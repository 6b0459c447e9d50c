import { ArrowLeft, Gamepad2, MoreVertical, Pin, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNow } from '#/core/clock/useNow'
import { useCount, useLocale, useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { lastSeenLabel } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import { MINUTE } from '#/lib/time'
import type { ChatThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { serverId } from '#/messages/store/receive/merge'
import { openPersonSheet } from '#/people/personSheetStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useThreadTools, useThreadView } from './threadTools'

const DAY_MIN = 1440
const ROUND = 'glass grid size-11 shrink-0 place-items-center rounded-full transition active:scale-90'

/** Minutes since the other user was last online. Their newest message counts too, because the list may be hours old. */
function minutesSinceSeen({ person: { lastSeenMin }, messages }: ChatThread, now: number): number | null {
  const lastReceived = messages.findLast((message) => !message.mine && serverId(message))
  return lastSeenMin === null || !lastReceived ? lastSeenMin : Math.min(lastSeenMin, Math.max(0, (now - lastReceived.at) / MINUTE))
}

/** The other user's current activity, or the time when they were last online. Null: unknown. */
function useStatus(thread: ChatThread): { text: ReactNode; tone: string } | null {
  const t = useT()
  const locale = useLocale()
  const count = useCount()
  const { id, person, support, official, members, blocked } = thread
  const activity = useMessages((state) => state.activity[id])
  const isCut = useReachability((line) => line.isUnreachable)
  const minutes = minutesSinceSeen(thread, useNow(MINUTE))
  const mutedStatus = (text: ReactNode) => ({ text, tone: 'text-ink-muted' })
  if (isCut) return mutedStatus(t('offline.waiting'))
  if (activity) return { text: t(activity === 'voice' ? 'chat.recording' : 'chat.typing'), tone: 'text-brand' }
  if (support) return mutedStatus(t('chat.support.sub'))
  if (official) return members === undefined ? null : mutedStatus(t('chat.official.members', { n: count(members) }))
  if (blocked) return null
  if (person.online) return { text: t('around.online'), tone: 'text-live' }
  if (minutes === null) return null
  if (minutes >= DAY_MIN) return mutedStatus(t('chat.offline'))
  const ago = lastSeenLabel(minutes, locale)
  return mutedStatus(
    <>
      <span className="@max-[7.5rem]:hidden">{t('chat.lastSeen', { x: ago })}</span>
      <span className="hidden @max-[7.5rem]:inline">{ago}</span>
    </>,
  )
}

/** The back button. */
export function ThreadBack({ onBack }: { onBack: () => void }) {
  const t = useT()
  return (
    <PlainButton data-back aria-label={t('common.back')} className={ROUND} feel="select" onClick={() => onBack()}>
      <ArrowLeft size={21} className="mirror" />
    </PlainButton>
  )
}

interface ThreadHeaderProps {
  thread: ChatThread
  onBack: () => void
}

/** The other person, with buttons to go back, to invite them to a game and to open the menu. */
export function ThreadHeader({ thread, onBack }: ThreadHeaderProps) {
  const t = useT()
  const { view } = useThreadTools()
  const isEditing = useThreadView(({ editing }) => editing !== null)
  const status = useStatus(thread)
  const { person, official, support } = thread
  const isPerson = !official && !support
  const open = view.getState().openSheet
  const title = (
    <>
      <PersonName person={person} className="h3" />
      {status && <span className={cn('tiny @container block truncate leading-4', status.tone)}>{status.text}</span>}
    </>
  )
  return (
    <header data-fades className="absolute inset-x-0 top-0 z-20 pt-(--kv-safe-top)">
      <div className="thread-veil" />
      <div className="relative mx-auto flex max-w-160 items-center justify-between gap-2 px-3 py-2">
        <ThreadBack onBack={onBack} />
        <div className="glass relative flex min-h-13.5 min-w-0 max-w-68 flex-1 items-center gap-2 rounded-[27px] px-1.5">
          <PersonAvatar person={person} size={40} presence={isPerson && person.online} eager />
          <h1 className="min-w-0 flex-1">
            {isPerson ? (
              <PlainButton
                aria-description={t('msg.menu.profile')}
                className="w-full text-start outline-none after:absolute after:inset-0 after:rounded-[27px] focus-visible:after:outline-2 focus-visible:after:outline-brand"
                feel="select"
                onClick={() => openPersonSheet(person)}
              >
                {title}
              </PlainButton>
            ) : (
              title
            )}
          </h1>
          {isPerson && !thread.blocked && (
            <PlainButton
              aria-label={t('chat.game.open')}
              disabled={isEditing}
              className="relative z-1 grid size-10.5 shrink-0 place-items-center rounded-full bg-brand-soft text-brand transition active:scale-90 disabled:opacity-45"
              feel="medium"
              onClick={() => open({ kind: 'game', person })}
            >
              <Gamepad2 size={20} />
            </PlainButton>
          )}
        </div>
        <PlainButton aria-label={t('msg.menu')} className={ROUND} feel="select" onClick={() => open({ kind: 'menu' })}>
          <MoreVertical size={20} />
        </PlainButton>
      </div>
      <PinnedLine thread={thread} />
    </header>
  )
}

/** The pinned message. */
function PinnedLine({ thread: { id, pinnedId, messages } }: { thread: ChatThread }) {
  const t = useT()
  const { jumpTo } = useThreadTools()
  const pinned = pinnedId ? messages.find((message) => message.id === pinnedId && !message.deleted) : undefined
  if (!pinned) return null
  const words = pinned.voice ? t('chat.reply.voice') : pinned.photo ? t('chat.reply.photo') : pinned.text
  return (
    <div className="glass small relative mx-3 flex min-h-11 items-center gap-2.5 rounded-2xl ps-3.5 pe-1">
      <Pin size={16} className="shrink-0 text-brand" />
      <PlainButton
        {...langAndDir(words)}
        className="min-w-0 flex-1 truncate [text-align:-webkit-match-parent] after:absolute after:inset-0"
        feel="select"
        onClick={() => jumpTo(pinned.id)}
      >
        {words}
      </PlainButton>
      <PlainButton
        aria-label={t('chat.act.unpin')}
        className="hit relative z-1 grid size-9 place-items-center text-ink-muted"
        feel="select"
        onClick={() => useMessages.getState().pin(id, pinned.id)}
      >
        <X size={17} />
      </PlainButton>
    </div>
  )
}
