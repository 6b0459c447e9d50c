import { useT } from '#/core/i18n/hooks'
import type { Locale } from '#/core/i18n/locale'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { type SayPhrase, sayPhraseText } from '../sayPhrases'

interface SaySheetProps {
  open: boolean
  onClose: () => void
  /** Part of the match's data. */
  phrases: readonly SayPhrase[]
  locale: Locale
  /** The caller sends the phrase in the format of `toSayPhrase`. */
  onSend: (phraseId: string) => void
}

/** Phrases that the user can send with one tap. */
export function SaySheet({ open, onClose, phrases, locale, onSend }: SaySheetProps) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('game.say.title')}>
      <div className="flex flex-wrap justify-center gap-2">
        {phrases.map(({ id }) => (
          <PlainButton
            key={id}
            className="h3 min-h-11 rounded-full bg-fill px-4 py-2 transition-transform duration-150 active:scale-95"
            feel="select"
            onClick={() => {
              onSend(id)
              onClose()
            }}
          >
            {sayPhraseText(phrases, id, locale)}
          </PlainButton>
        ))}
      </div>
    </Sheet>
  )
}
