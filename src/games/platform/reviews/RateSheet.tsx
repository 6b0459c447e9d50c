import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { failureText } from '#/core/net/request/failure'
import { dropFormDraft, saveFormDraft, useFormDrafts } from '#/core/storage/formDrafts'
import { Button } from '#/ui/kit/buttons/Button'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import type { GameId } from '../gameCatalogue'
import { celebrateReview } from './celebrateReview'
import { deleteGameReview, type GameReview, MAX_REVIEW_LENGTH, type ReviewReward, type SavedReview, saveGameReview } from './gameReviews'
import { RewardMeter } from './RewardMeter'
import { StarButtons } from './Stars'

interface RateSheetProps {
  game: GameId
  /** The sheet is open while this is set, and starts with these stars. */
  stars: number | null
  mine: GameReview | null
  /** The possible reward for a review with text. */
  reward?: ReviewReward | null
  onClose: () => void
  /** `paid`: whether the game's reward has been used up; null if the server didn't say. */
  onSaved: (saved: SavedReview, paid: boolean | null) => void
}

/** Rates a game, with or without a text. */
export function RateSheet({ game, stars, mine, reward, onClose, onSaved }: RateSheetProps) {
  const t = useT()
  const [openWith, setOpenWith] = useState<number | null>(null)
  const [chosen, setChosen] = useState(5)
  const form = `review:${game}`
  const published = mine?.body ?? ''
  const text = useFormDrafts(({ drafts }) => drafts[form]?.text) ?? published
  const [busy, setBusy] = useState<'save' | 'remove' | null>(null)
  const [error, setError] = useState<TextKey | null>(null)
  if (stars !== openWith) {
    setOpenWith(stars)
    if (stars !== null) {
      setChosen(stars)
      setError(null)
    }
  }

  async function runAction(action: () => Promise<void>, name: 'save' | 'remove'): Promise<void> {
    setBusy(name)
    setError(null)
    try {
      await action()
      onClose()
    } catch (error) {
      haptic('error')
      setError(failureText(error))
    }
    setBusy(null)
  }

  async function saveReview(): Promise<void> {
    const { mine, summary, ...pay } = await saveGameReview(game, chosen, text)
    dropFormDraft(form, { text })
    onSaved({ mine, summary }, pay.paid)
    if (pay.earned > 0) celebrateReview(pay.earned)
    else haptic('success')
  }

  async function removeReview(): Promise<void> {
    onSaved(await deleteGameReview(game), null)
    dropFormDraft(form)
    haptic('select')
  }

  return (
    <Sheet
      open={stars !== null}
      // While saving, the sheet stays open to show whether it worked.
      onClose={() => busy || onClose()}
      title={t('games.rate.sheet')}
      footer={
        <div className="flex gap-2.5">
          <Button
            variant="primary"
            size="lg"
            className="flex-1"
            disabled={busy !== null}
            loading={busy === 'save'}
            onClick={() => runAction(saveReview, 'save')}
          >
            {t('games.rate.send')}
          </Button>
          {mine && (
            <Button
              variant="danger"
              size="lg"
              disabled={busy !== null}
              loading={busy === 'remove'}
              icon={<Trash2 size={18} />}
              onClick={() => runAction(removeReview, 'remove')}
            >
              {t('games.rate.delete')}
            </Button>
          )}
        </div>
      }
    >
      <div className="flex flex-col items-center">
        <StarButtons value={chosen} size={36} onPick={setChosen} />
        <b className="h3 mb-3">{t(`games.rate.word.${chosen as 1 | 2 | 3 | 4 | 5}`)}</b>
        {reward && reward.coins > 0 && !reward.paid && (
          <RewardMeter coins={reward.coins} min={reward.min} length={Array.from(text.trim()).length} />
        )}
        <div className="w-full">
          <TextArea
            rows={4}
            value={text}
            maxLength={MAX_REVIEW_LENGTH}
            aria-label={t('games.rate.hint')}
            placeholder={t('games.rate.hint')}
            error={error ? t(error) : undefined}
            hint={t('games.rate.fine')}
            onChange={({ target }) => (target.value === published ? dropFormDraft(form) : saveFormDraft(form, { text: target.value }))}
          />
        </div>
      </div>
    </Sheet>
  )
}
