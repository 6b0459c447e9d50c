import { Check, CheckCheck, CircleAlert, Clock, type LucideIcon } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import type { ChatMessage, MessageState } from '#/messages/records'
import { usePendingChanges } from '#/messages/store/change/messageChanges'
import { cn } from '#/ui/kit/cn'

const UNSENT: Record<MessageState, [label: TextKey, sign: LucideIcon, look?: string]> = {
  sending: ['chat.state.sending', Clock],
  held: ['chat.state.held', Clock],
  failed: ['chat.state.failed', CircleAlert, 'text-danger'],
}

/** The delivery state of an own message until it is settled. An edit counts as being sent, like a new message. */
export function useDeliveryState({ id, state }: Pick<ChatMessage, 'id' | 'state'>): MessageState | undefined {
  const isChanging = usePendingChanges(({ ids }) => ids.includes(id))
  return state ?? (isChanging ? 'sending' : undefined)
}

/** The status text of a message with the state `failed`. */
export const failedText = ({ isUnsure }: Pick<ChatMessage, 'isUnsure'>): TextKey => (isUnsure ? 'chat.state.unsure' : 'chat.state.failed')

interface TicksProps {
  message: Pick<ChatMessage, 'id' | 'state' | 'seen' | 'isUnsure'>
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
