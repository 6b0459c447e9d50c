/*
 * Shows one sheet for two stages of looking for an opponent, chosen by `mode` alone. During
 * `search` it offers to cancel and claims the back action; in `none` it offers practice or another
 * try. In other modes it is closed. It keeps no state, so each button just calls back to the
 * owner, who must change `mode`.
 */
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'
import type { YahtzeeMode } from './useYahtzeeLobby'

interface YahtzeeSearchSheetProps {
  mode: YahtzeeMode
  /**
   * Also called when the sheet is closed in another way, so it must work in `none` too, where no
   * cancel button is shown.
   */
  onCancel: () => void
  onPractice: () => void
  onRetry: () => void
}

/** While an opponent is looked for, and when there is none. */
export function YahtzeeSearchSheet({ mode, onCancel, onPractice, onRetry }: YahtzeeSearchSheetProps) {
  const t = useT()
  // True in every mode but `none`, so also while the search still runs. When `mode` moves on from
  // `search`, the sheet closes with its content unchanged.
  const found = mode !== 'none'
  return (
    <Sheet
      open={mode === 'search' || mode === 'none'}
      onClose={onCancel}
      claimsBack={mode === 'search'}
      title={t('yz.search.title')}
      header={null}
    >
      <div className="flex flex-col items-center text-center">
        <span aria-hidden="true" dir="ltr" className={found ? 'yz-seek is-seeking' : 'yz-seek'}>
          {[6, 3, 5].map((face) => (
            <img key={face} src={`/toys/die-${face}.webp`} alt="" width={64} height={64} draggable={false} />
          ))}
        </span>
        <h2 className="h1 mt-3">{t('yz.search.title')}</h2>
        <p role="status" className="mt-1 text-ink-muted">
          {t(found ? 'yz.search.body' : 'yz.search.none')}
        </p>
        {found ? (
          <Button size="lg" block className="mt-6" onClick={onCancel}>
            {t('yz.search.cancel')}
          </Button>
        ) : (
          <div className="mt-6 flex w-full gap-2.5">
            <Button size="lg" className="min-w-0 flex-1 px-2" onClick={onPractice}>
              {t('yz.home.practice')}
            </Button>
            <Button variant="primary" size="lg" className="min-w-0 flex-[1.4] px-2" onClick={onRetry}>
              {t('yz.search.retry')}
            </Button>
          </div>
        )}
      </div>
    </Sheet>
  )
}
