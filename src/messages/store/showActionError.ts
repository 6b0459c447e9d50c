import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, type Failure, isFailure } from '#/core/net/request/failure'
import type { Refusal } from '#/messages/records'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import type { Tone } from '#/ui/kit/tones'

/** `tooLate`: the message can no longer be edited. */
type ChatError = Exclude<Refusal, `voice_${string}` | 'message_from' | 'rejected'> | 'tooLate' | Failure

const SAYINGS: Record<Exclude<ChatError, Failure>, [title: TextKey, tone: Tone]> = {
  media_cap: ['gold.why.media', 'gold'],
  gold_required: ['gold.why.emoji', 'gold'],
  chat_cap: ['msg.cap.out', 'gold'],
  tooLate: ['chat.edit.tooLate', 'danger'],
}

/** Tells the user that an action has failed, on whatever screen they are by now. */
export function showActionError(error: ChatError): void {
  const [title, tone] = isFailure(error) ? ([FAILURE_TEXTS[error], 'danger'] as const) : SAYINGS[error]
  showAlertText({ id: `chat.${error}`, title, tone, place: 'bottom' })
}
