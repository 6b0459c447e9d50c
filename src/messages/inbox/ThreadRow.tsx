import { BellOff, Gamepad2, Mic, Star } from 'lucide-react'
import { memo } from 'react'
import { haptic } from '#/core/device/haptics'
import { useLocale, useT } from '#/core/i18n/hooks'
import { agoLabel } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import { useDrafts } from '#/messages/draftsStore'
import { kindInfo, previewText } from '#/messages/kinds'
import type { ChatMessage, ChatThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import type { PeerActivity } from '#/messages/store/state'
import { reactionById, reactionImage } from '#/messages/thread/reactionCatalogue'
import { failedText, Ticks, useDeliveryState } from '#/messages/thread/Ticks'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useLongPress } from '#/ui/kit/taps/useLongPress'
import { Count } from '#/ui/kit/text/Count'
import { TONES } from '#/ui/kit/tones'
import { lastFailedMessage, lastShownMessage } from './sortThreads'
import './ThreadRow.css'

interface ThreadRowProps {
  thread: ChatThread
  /** The message that the user has searched for. The row shows it instead of the newest one. */
  found?: ChatMessage
  /** The current time for the whole list, in epoch ms. */
  now: number
  onOpen: (id: number) => void
  /** Offers a game to revive the conversation. */
  onPlay?: (id: number) => void
  onPick?: (id: number) => void
  picking?: boolean
  picked?: boolean
  /** A line separates it from the row above. */
  lined?: boolean
}

/** One conversation of the inbox. Rows with unread messages are raised and lit. */
export const ThreadRow = memo(function ThreadRow(props: ThreadRowProps) {
  const { thread, found, now, onOpen, onPlay, onPick, picking = false, picked = false, lined = false } = props
  const t = useT()
  const locale = useLocale()
  const activity = useMessages((state) => state.activity[thread.id])
  const draft = useDrafts(({ texts, takes, unchecked }) => {
    if (texts[thread.id]) return texts[thread.id]
    // A photo that is being checked sends itself.
    const hasPhoto = unchecked[thread.id]?.some(({ isChecking }) => !isChecking)
    return takes[thread.id] ? t('chat.reply.voice') : hasPhoto ? t('chat.reply.photo') : undefined
  })
  const { person, unread, priority, muted } = thread
  const press = useLongPress(onPick && (() => onPick(thread.id)))
  const last = found ?? lastShownMessage(thread)
  const ago = last && agoLabel(last.at, now, locale)
  const waits = unread > 0
  const failed = waits ? undefined : lastFailedMessage(thread)

  return (
    <div
      className={cn(
        'thread-row',
        priority ? TONES.gold : TONES.love,
        waits && 'is-waiting bg-surface lit-start shadow-elev-1',
        picked && 'is-picked bg-brand-soft',
        lined && 'is-lined',
      )}
    >
      <PersonAvatar person={person} size={50} presence={person.online} />
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-1.5">
          <PlainButton
            data-press
            aria-label={person.name}
            aria-pressed={picking ? picked : undefined}
            className="thread-open"
            {...press.handlers}
            onClick={() => {
              if (press.wasHeld()) return
              haptic('select')
              if (picking && onPick) onPick(thread.id)
              else onOpen(thread.id)
            }}
          >
            <PersonName person={person} className={waits ? 'h3' : 'body font-medium'} />
          </PlainButton>
          {priority && <Star size={15} fill="currentColor" className="shrink-0 text-gold-metal" aria-label={t('msg.priority')} />}
          {muted && <BellOff size={14} className="shrink-0 text-ink-faint" aria-label={t('msg.muted')} />}
          <span className="flex-1" />
          {ago && <span className={cn('tiny shrink-0', waits ? 'text-tone' : 'text-ink-muted')}>{ago}</span>}
        </p>
        <p className={cn('small mt-0.5 flex min-h-6 items-center gap-1.5', waits ? 'text-ink' : 'text-ink-muted')}>
          {found ? (
            <Preview message={found} waits={waits} />
          ) : activity ? (
            <Activity activity={activity} />
          ) : failed ? (
            <Preview message={failed} waits={waits} />
          ) : draft && !waits ? (
            <Draft text={draft} />
          ) : last ? (
            <Preview message={last} waits={waits} />
          ) : (
            t('msg.row.nothingYet')
          )}
          <span className="flex-1" />
          {!onPlay && <Count value={unread} tone={priority ? 'gold' : 'love'} className="leading-5" />}
        </p>
      </div>
      {onPlay && (
        <PlainButton
          aria-label={t('msg.opener.play')}
          className="hit relative z-1 grid size-10 shrink-0 place-items-center rounded-full bg-brand-soft text-brand transition-transform active:scale-90"
          feel="medium"
          onClick={() => onPlay(thread.id)}
        >
          <Gamepad2 size={19} />
        </PlainButton>
      )}
    </div>
  )
})

function Activity({ activity }: { activity: PeerActivity }) {
  const t = useT()
  return (
    <span className="flex min-w-0 items-center gap-1.5 font-bold text-brand">
      {activity === 'voice' && <Mic size={14} className="shrink-0" />}
      <span className="truncate">{t(activity === 'voice' ? 'chat.recording' : 'chat.typing')}</span>
    </span>
  )
}

/** Cuts off the end of the text, never its start, whatever its writing direction. */
const Line = ({ className, children }: { className?: string | false; children: string }) => (
  <span {...langAndDir(children)} className={cn('truncate', className)}>
    {children}
  </span>
)

function Draft({ text }: { text: string }) {
  const t = useT()
  return (
    <>
      <span className="shrink-0 text-love">{t('msg.draft')}</span>
      <Line>{text}</Line>
    </>
  )
}

function Preview({ message, waits }: { message: ChatMessage; waits: boolean }) {
  const t = useT()
  const locale = useLocale()
  const { mine, deleted, kind } = message
  const state = useDeliveryState(message)
  const Icon = deleted ? undefined : kindInfo(kind).icon
  // A heart may be the whole answer.
  const answer = mine && !deleted && reactionById(message.reactions?.find((reaction) => !reaction.mine)?.emoji ?? '')
  return (
    <>
      {mine && <Ticks message={message} quiet="text-ink-faint" />}
      {Icon && <Icon size={15} className={cn('shrink-0', kind === 'game' || waits ? 'text-brand' : 'text-ink-faint')} />}
      {state === 'failed' && <span className="shrink-0 text-danger">{t(failedText(message))}</span>}
      {mine && !deleted && state !== 'failed' && <span className="shrink-0">{t('msg.you')}</span>}
      <Line className={deleted && 'italic'}>{previewText(message, locale)}</Line>
      {answer && <img src={reactionImage(answer.id)} alt={answer.glyph} className="size-4.5 shrink-0" />}
    </>
  )
}
