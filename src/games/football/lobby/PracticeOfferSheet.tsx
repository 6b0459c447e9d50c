/*
 * Asks the user to choose between a match and practice, in a sheet whose three outcomes all go to
 * the parent. It neither closes itself nor records the answer.
 */
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'

interface PracticeOfferSheetProps {
  open: boolean
  /**
   * Dismissing the sheet is kept apart from both answers, so the parent can tell it from a choice
   * to play.
   */
  onClose: () => void
  /**
   * Declines the offer: the primary button with the "no" text goes on to the match.
   */
  onPlay: () => void
  onPractice: () => void
}

/** Offers practice before the user's first match. */
export function PracticeOfferSheet({ open, onClose, onPlay, onPractice }: PracticeOfferSheetProps) {
  // The title is used twice, once for the sheet, whose header is turned off, and once as the
  // visible heading under the picture.
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('football.practice.offer.title')} header={null}>
      <div className="flex flex-col items-center text-center">
        <img src="/gifts/football.webp" alt="" width={112} height={112} draggable={false} />
        <h2 className="h1 mt-2">{t('football.practice.offer.title')}</h2>
        <p className="mt-1 text-balance text-ink-muted">{t('football.practice.offer.body')}</p>
        <Button variant="primary" size="lg" block className="mt-6" onClick={onPlay}>
          {t('football.practice.offer.no')}
        </Button>
        <Button variant="tonal" size="lg" block className="mt-2" onClick={onPractice}>
          {t('football.practice.offer.yes')}
        </Button>
      </div>
    </Sheet>
  )
}
