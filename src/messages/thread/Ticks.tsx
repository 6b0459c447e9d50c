import { Check, CheckCheck, CircleAlert, Clock, type LucideIcon } from 'lucide-react'
import { useChatSettingsStore } from '#/messages/chatSettingsStore'
import type { ChatMessage, MessageState } from '#/messages/records'
import { useT } from '#/ui/i18n/hooks'
import type { TextKey } from '#/ui/i18n/translate'
import { cn } from '#/ui/kit/cn'

const UNSENT: Record<MessageState, [label: TextKey, sign: LucideIcon, look?: string]> = {
  sending: ['chat.state.sending', Clock],
  held: ['chat.state.held', Clock],
  failed: ['chat.state.failed', CircleAlert, 'text-danger'],
}

interface TicksProps {
  message: Pick<ChatMessage, 'state' | 'seen'>
  size?: number
  /** The colour of what needs no attention. */
  quiet?: string
  className?: string
}

/** What became of an own message: it waits, couldn't go, has arrived, or was read. Who doesn't tell what they read isn't told either. */
export function Ticks({ message: { state, seen }, size = 15, quiet, className }: TicksProps) {
  const t = useT()
  const tells = useChatSettingsStore(({ readReceipts }) => readReceipts)
  const [label, Sign, look]: (typeof UNSENT)[MessageState] = state
    ? UNSENT[state]
    : seen && tells
      ? ['chat.state.seen', CheckCheck, 'text-brand']
      : ['chat.state.sent', Check]
  return <Sign role="img" aria-label={t(label)} size={size} className={cn('shrink-0', look ?? quiet, className)} />
}
