import { MessageCircleMore } from 'lucide-react'
import { useState } from 'react'
import { useLocale, useT } from '#/core/i18n/hooks'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { FacesBar } from '../../platform/reactions/FacesBar'
import { FacesShop } from '../../platform/reactions/FacesShop'
import { SaySheet } from '../../platform/reactions/SaySheet'
import type { SayPhrase } from '../../platform/sayPhrases'

interface QuizEmoteDockProps {
  phrases: readonly SayPhrase[]
  onSend: (face: string, from: HTMLElement) => void
  onSay: (phraseId: string) => void
}

/** Reactions and phrases for the opponent, when no question is open. */
export function QuizEmoteDock({ phrases, onSend, onSay }: QuizEmoteDockProps) {
  const t = useT()
  const locale = useLocale()
  const [sheet, setSheet] = useState<'shop' | 'say' | null>(null)
  const closeSheet = () => setSheet(null)
  return (
    <div className="glass flex items-center gap-1 rounded-full px-2">
      <div className="min-w-0 flex-1">
        <FacesBar onSend={onSend} onShop={() => setSheet('shop')} />
      </div>
      {phrases.length > 0 && (
        <IconButton label={t('game.say.title')} tone="brand" className="size-11 rounded-full" onClick={() => setSheet('say')}>
          <MessageCircleMore size={22} />
        </IconButton>
      )}
      <FacesShop open={sheet === 'shop'} onClose={closeSheet} />
      <SaySheet open={sheet === 'say'} onClose={closeSheet} phrases={phrases} locale={locale} onSend={onSay} />
    </div>
  )
}
