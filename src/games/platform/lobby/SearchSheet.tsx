/*
 * Shows one sheet in two states: a search with its elapsed time, and the result that nobody was
 * found. `nobody` switches the title, the text, the buttons, the dice and what closing does. The
 * component keeps no state, so each button only calls a function from the props, and new props
 * bring the next state. `SearchTime` is also used by the dock, which shows the same time while the
 * sheet is folded.
 */
import type { ReactNode } from 'react'
import { useServerNow } from '#/core/clock/useNow'
import { useLocale, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { SECOND } from '#/lib/time'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import './lobby.css'

interface SearchSheetProps {
  open: boolean
  toy?: string
  /** When the search began. */
  since: number
  /**
   * Replaces `hint` with the 'lobby.search.cutOff' text during a search. Once `nobody` is true, it
   * has no effect.
   */
  cutOff: boolean
  /** The search has ended without an opponent. */
  nobody: boolean
  /** The kind of match that is searched for. */
  hint?: ReactNode
  /** Something to do during the search. */
  children?: ReactNode
  /** An alternative if no opponent was found. */
  instead?: { label: string; onClick: () => void }
  /**
   * Hides the sheet while the search goes on. Closing the sheet during a search does the same, so
   * only `onStop` ends it.
   */
  onFold: () => void
  onStop: () => void
  onRetry: () => void
  /** Closes the sheet after a search without an opponent. */
  onClose: () => void
}

/**
 * The pictures shown if the lobby has no `toy`. Their paths serve as React keys too, so the faces
 * must differ.
 */
const DICE = [6, 3, 5].map((face) => `/toys/die-${face}.webp`)

/** Shown while an opponent is searched for, and if none was found. */
export function SearchSheet(props: SearchSheetProps) {
  const { open, toy, since, cutOff, nobody, hint, children, instead, onFold, onStop, onRetry, onClose } = props
  const t = useT()
  // `nobody` keeps the sheet open by itself, because `open` is tied to a running search and may be
  // false by then. With `header={null}` the title is drawn as the heading in the body, but the
  // sheet still receives it.
  return (
    <Sheet
      open={open || nobody}
      onClose={nobody ? onClose : onFold}
      title={t(nobody ? 'lobby.search.none' : 'lobby.search.title')}
      header={null}
      footer={
        <div className="flex gap-2.5">
          {nobody ? (
            <>
              <Button variant="primary" size="lg" className="h3 min-w-0 flex-[1.4] px-2" onClick={onRetry}>
                {t('lobby.search.retry')}
              </Button>
              {instead && (
                <Button size="lg" className="h3 min-w-0 flex-1 px-2" onClick={instead.onClick}>
                  {instead.label}
                </Button>
              )}
            </>
          ) : (
            <>
              <Button size="lg" className="h3 min-w-0 flex-1 px-2" onClick={onFold}>
                {t('lobby.search.fold')}
              </Button>
              <Button variant="ghost" size="lg" className="h3 min-w-0 flex-1 px-2" onClick={onStop}>
                {t('lobby.search.stop')}
              </Button>
            </>
          )}
        </div>
      }
    >
      <div className="flex flex-col items-center text-center">
        <span aria-hidden="true" dir="ltr" className={nobody ? 'lobby-dice is-still' : 'lobby-dice'}>
          {(toy ? [toy] : DICE).map((src) => (
            <img key={src} src={src} alt="" width={64} height={64} draggable={false} className="object-contain" />
          ))}
        </span>
        <h2 className="h1 mt-3 text-balance">{t(nobody ? 'lobby.search.none' : 'lobby.search.title')}</h2>
        <p role="status" className="mt-1 text-balance text-ink-muted">
          {nobody ? t('lobby.search.none.hint') : cutOff ? t('lobby.search.cutOff') : hint}
        </p>
        {!nobody && <SearchTime since={since} active={open} />}
        {!nobody && children && <div className="mt-4 w-full">{children}</div>}
      </div>
    </Sheet>
  )
}

/** A separate component, so that the seconds render nothing else. */
export function SearchTime({ since, active }: { since: number; active: boolean }) {
  const locale = useLocale()
  // The sheet passes its `open` here, so a folded sheet has an inactive clock, while the dock's
  // pill passes true.
  const now = useServerNow(active)
  // `since` may lie slightly ahead of `now`. If it is 0.6 seconds ahead, the difference is raised
  // to 0, so the time never starts below zero. Dividing by `SECOND` turns a difference of 90 *
  // SECOND into 90 for `timerText`.
  return (
    <span dir="ltr" className="small inline-block text-ink-muted tabular-nums">
      {timerText(Math.max(0, now - since) / SECOND, locale)}
    </span>
  )
}
