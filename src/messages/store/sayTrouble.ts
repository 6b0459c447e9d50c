import { FAILURE_TEXTS, type Failure, isFailure } from '#/core/net/failure'
import type { Refusal } from '#/messages/records'
import type { TextKey } from '#/ui/i18n/translate'
import { sayText } from '#/ui/kit/sayText'
import type { Tone } from '#/ui/kit/tones'

/** `tooLate`: the message can no longer be edited. */
type ChatTrouble = Exclude<Refusal, `voice_${string}` | 'rejected'> | 'tooLate' | Failure

const SAYINGS: Record<Exclude<ChatTrouble, Failure>, [title: TextKey, tone: Tone]> = {
  media_cap: ['gold.why.media', 'gold'],
  gold_required: ['gold.why.emoji', 'gold'],
  chat_cap: ['msg.cap.out', 'gold'],
  tooLate: ['chat.edit.tooLate', 'danger'],
}

/** Tells the user that an action has failed, on whatever screen they are by now. */
export function sayTrouble(trouble: ChatTrouble): void {
  const [title, tone] = isFailure(trouble) ? ([FAILURE_TEXTS[trouble], 'danger'] as const) : SAYINGS[trouble]
  sayText({ id: `chat.${trouble}`, title, tone, place: 'bottom' })
}
