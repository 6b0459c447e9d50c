import { Check, CheckCheck, CircleAlert, Clock, type LucideIcon } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { useReachability } from '#/core/net/connection/reachability'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import type { ChatMessage, MessageState } from '#/messages/records'
import { usePendingChanges } from '#/messages/store/change/messageChanges'
import { isOutdated } from '#/messages/store/send/outboxStore'
import { cn } from '#/ui/kit/cn'

const UNSENT: Record<MessageState, [label: TextKey, sign: LucideIcon, look?: string]> = {
  sending: ['chat.state.sending', Clock],
  held: ['chat.state.held', Clock],
  failed: ['chat.state.failed', CircleAlert, 'text-danger'],
}

type Delivery = Pick<ChatMessage, 'id' | 'at' | 'state' | 'refused' | 'isUnsure'>

/**
 * The delivery state of an own message until it is settled. An edit counts as being sent, like a new message. What was written offline hasn't
 * failed: it is sent by itself once the server can be reached.
 */
export function useDeliveryState({ id, at, state, refused, isUnsure }: Delivery): MessageState | undefined {
  const isChanging = usePendingChanges(({ ids }) => ids.includes(id))
  const isWaiting = useReachability(({ isUnreachable }) => isUnreachable && !refused && !isUnsure && !isOutdated({ at }))
  if (state === 'failed' && isWaiting) return 'held'
  return state ?? (isChanging ? 'sending' : undefined)
}

/** The status text of a message with the state `failed`. */
export const failedText = ({ isUnsure }: Pick<ChatMessage, 'isUnsure'>): TextKey => (isUnsure ? 'chat.state.unsure' : 'chat.state.failed')

interface TicksProps {
  message: Delivery & Pick<ChatMessage, 'seen'>
  size?: number
  /** Class for the colour of states that need no attention. */
  quiet?: string
  className?: string
  /** On a background that is dark in both themes. */
  onPicture?: boolean
}

/** The delivery state of an own message: waiting, failed, sent or read. Users who send no read receipts don't see any either. */
export function Ticks({ message, size = 15, quiet, className, onPicture }: TicksProps) {
  const t = useT()
  const state = useDeliveryState(message)
  const tells = useChatSettingsStore(({ readReceipts }) => readReceipts)
  const [label, Icon, look]: (typeof UNSENT)[MessageState] = state
    ? UNSENT[state]
    : message.seen && tells
      ? ['chat.state.seen', CheckCheck, 'text-brand']
      : ['chat.state.sent', Check]
  const theme = onPicture ? 'dark' : undefined
  return (
    <Icon
      role="img"
      aria-label={t(state === 'failed' ? failedText(message) : label)}
      size={size}
      data-theme={theme}
      className={cn('shrink-0', look ?? quiet, className)}
    />
  )
}
