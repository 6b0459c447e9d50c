import { useDir, useLocale, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { formatHourMinute } from '#/core/text/dates'
import type { ChatMessage, Refusal } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { failedText, Ticks, useDeliveryState } from './Ticks'
import { useThreadTools } from './threadTools'

const REASONS: Partial<Record<Refusal, TextKey>> = {
  media_cap: 'gold.why.media',
  gold_required: 'gold.why.emoji',
  chat_cap: 'chat.state.capped',
  voice_too_long: 'chat.voice.tooLong',
  voice_too_large: 'chat.voice.tooLarge',
  message_from: 'profile.messageClosed',
}

/** The time and delivery state, below the last message of a run. */
export function MessageFoot({ message }: { message: ChatMessage }) {
  const t = useT()
  const locale = useLocale()
  const dir = useDir()
  const { id } = useThreadTools()
  const { mine, refused, at } = message
  const state = useDeliveryState(message)
  const reason = refused && (state === 'held' && refused === 'media_cap' ? 'chat.state.heldMedia' : REASONS[refused])
  return (
    <div className="msg-foot">
      <time className="tabular-nums">{formatHourMinute(at, locale)}</time>
      {mine && <Ticks message={message} size={14} />}
      {mine && state === 'held' && <span dir={dir}>{reason ? t(reason) : t('chat.state.held')}</span>}
      {mine && state === 'failed' && (
        <PlainButton
          dir={dir}
          className="hit text-danger"
          onPointerDown={(event) => event.stopPropagation()}
          onClick={() => useMessages.getState().retry(id, message.id)}
        >
          {t(reason || failedText(message))} · <b>{t('chat.state.retry')}</b>
        </PlainButton>
      )}
    </div>
  )
}
