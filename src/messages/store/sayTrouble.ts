import type { Refusal } from '#/messages/records'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { getLocale } from '#/ui/i18n/locale'
import { type TextKey, translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'
import type { Tone } from '#/ui/kit/tones'

/** `tooLate`: the server takes no more edits of it. `lost`: the change didn't arrive, and what was before stands again. */
type ChatTrouble = Exclude<Refusal, `voice_${string}` | 'rejected'> | 'tooLate' | 'lost'

const SAYINGS: Record<ChatTrouble, [title: TextKey, tone: Tone]> = {
  media_cap: ['gold.why.media', 'gold'],
  gold_required: ['gold.why.emoji', 'gold'],
  chat_cap: ['msg.cap.out', 'gold'],
  tooLate: ['chat.edit.tooLate', 'danger'],
  lost: ['offline.title', 'danger'],
}

/** Says what became of a wish, wherever the person is by now. */
export function sayTrouble(trouble: ChatTrouble): void {
  const [title, tone] = SAYINGS[trouble]
  const say = () => pushAlert({ id: `chat.${trouble}`, title: translate(getLocale(), title), tone, place: 'bottom' })
  loadTexts().then(say, () => {})
}
