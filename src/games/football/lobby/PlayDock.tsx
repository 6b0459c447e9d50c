/*
 * Stacks what belongs to starting a match: a notice, a running search, a waiting table and the
 * play button. It keeps no state; the props decide which of these parts appear, and taps go back
 * to the parent. The search and the table share one pill layout and one way to open, but each is
 * ended by its own handler. A running search hides the play button, whereas a waiting table does
 * not.
 */
import { Trophy, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useT } from '#/ui/i18n/hooks'
import type { TextKey } from '#/ui/i18n/translate'
import { Button } from '#/ui/kit/Button'
import { Card } from '#/ui/kit/Card'
import { IconButton } from '#/ui/kit/IconButton'
import { Spinner } from '#/ui/kit/Spinner'
import { clockText } from './clockText'
import { SearchTime } from './SearchSheet'
import './lobby.css'

interface PlayDockProps {
  /** Where there is nothing to begin, only what waits is shown. */
  plays: boolean
  /** What has gone wrong. Here it is seen wherever the page has been scrolled to. */
  notice: TextKey | null
  /**
   * Changes the look and title of the play button; the search and table pills ignore it.
   */
  cup: boolean
  /** When the search began, while one runs. */
  since: number | null
  /** The person's table, while one waits. */
  table: { code: string | null; secondsLeft: number | null } | null
  onPlay: () => void
  /**
   * Used by both pills, so the parent must work out from its own state whether to unfold the
   * search or the table.
   */
  onUnfold: () => void
  /**
   * Ends the search. The table's pill uses the leave handler instead, so the two must not be
   * swapped.
   */
  onCancel: () => void
  onLeave: () => void
}

/** The way to a match under the thumb, and what waits there already. */
export function PlayDock({ plays, notice, cup, since, table, onPlay, onUnfold, onCancel, onLeave }: PlayDockProps) {
  const t = useT()
  // Needed for the digits of the table's code, which are text and not a number to format. While
  // the code is null, six dots stand in its place. The time left is compared with null, so a table
  // with 0 seconds left still shows its clock.
  const locale = useLocale()
  return (
    <div className="grid gap-2">
      {notice && (
        <p role="alert" className="small text-balance text-center font-medium text-ink-muted">
          {t(notice)}
        </p>
      )}
      {since !== null && (
        <Pill
          title={t('football.lobby.searching')}
          hint={<SearchTime since={since} active />}
          cancel={t('football.lobby.cancel')}
          onOpen={onUnfold}
          onCancel={onCancel}
        />
      )}
      {table && (
        <Pill
          title={t('football.room.pill', { code: localizeDigits(table.code ?? '······', locale) })}
          hint={table.secondsLeft !== null && <span className="small text-ink-muted tabular-nums">{clockText(table.secondsLeft)}</span>}
          cancel={t('football.room.leave')}
          onOpen={onUnfold}
          onCancel={onLeave}
        />
      )}
      {plays && since === null && <PlayButton cup={cup} onPlay={onPlay} />}
    </div>
  )
}

/**
 * Takes its prop types from the dock, so the two cannot drift apart. It is drawn only where
 * playing is possible and no search is running.
 */
function PlayButton({ cup, onPlay }: Pick<PlayDockProps, 'cup' | 'onPlay'>) {
  const t = useT()
  return (
    <Button
      variant="primary"
      tone={cup ? 'gold' : 'brand'}
      size="lg"
      block
      className="h-16 justify-start px-4 text-start"
      icon={
        cup ? (
          <Trophy aria-hidden="true" size={30} className="mx-2" />
        ) : (
          <img src="/gifts/football.webp" alt="" width={46} height={46} draggable={false} className="fb-breath" />
        )
      }
      onClick={onPlay}
    >
      <span className="min-w-0">
        <span className="h2 block leading-6">{t(cup ? 'football.lobby.cup.play' : 'football.lobby.find')}</span>
        <span className="small block font-normal leading-5">{t('football.lobby.find.sub')}</span>
      </span>
    </Button>
  )
}

interface PillProps {
  title: string
  /**
   * A node, because the search passes a component that counts by itself, while the table passes
   * plain text or false, which React draws as nothing.
   */
  hint: ReactNode
  /**
   * The accessible name of the closing button, which shows just an icon. It differs between
   * cancelling a search and leaving a table.
   */
  cancel: string
  onOpen: () => void
  onCancel: () => void
}

/** What goes on while the person looks around. */
const Pill = ({ title, hint, cancel, onOpen, onCancel }: PillProps) => (
  <Card className="flex items-center gap-3 py-2 ps-4 pe-2 shadow-elev-2">
    <span className="text-brand">
      <Spinner size={22} />
    </span>
    <button
      type="button"
      className="min-w-0 flex-1 text-start"
      onClick={() => {
        // This is a bare button element, so the feedback is triggered by hand before opening. The
        // closing button is its sibling and not its child, so a tap there does not open the pill
        // as well.
        haptic('select')
        onOpen()
      }}
    >
      <b className="h3 block truncate">{title}</b>
      {hint}
    </button>
    <IconButton label={cancel} className="size-11" onClick={onCancel}>
      <X size={22} />
    </IconButton>
  </Card>
)
