/*
 * Builds the footer of a lobby from the lobby's store: an error message, a pill for the running
 * search or the open table, and the button that starts a match. `useLobbyDock` decides whether
 * there is a footer at all, and `LobbyDock` picks its parts by `mode`. The pills call back into
 * the lobby object, either to unfold the sheet or to end the search or table, and the store's
 * change then renders the dock again.
 */
import { X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useStore } from 'zustand'
import { useSecondsUntil } from '#/core/clock/useNow'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import type { GameLobby } from './lobby'
import { SearchTime } from './SearchSheet'
import './lobby.css'

interface LobbyDockProps {
  lobby: GameLobby
  /** The button that starts a match, shown while no search is running. */
  children?: ReactNode
}

/** The footer of a lobby's screen. Falsy if there is nothing to show. */
export function useLobbyDock(lobby: GameLobby, play?: ReactNode): ReactNode {
  // The selector returns a boolean, so the screen that calls this hook renders again only when the
  // answer flips. The details are read inside `LobbyDock`.
  const shown = useStore(lobby.store, ({ mode, notice }) => mode !== 'idle' || notice !== null)
  // An idle lobby without a notice or a `play` button yields a falsy value instead of an empty
  // element, so the caller can tell that no footer is needed.
  return (shown || play) && <LobbyDock lobby={lobby}>{play}</LobbyDock>
}

/** The running search or open table while the user looks around the lobby, and error messages. It is within reach of the thumb. */
function LobbyDock({ lobby, children }: LobbyDockProps) {
  const t = useT()
  const locale = useLocale()
  const { mode, since, table, notice } = useStore(lobby.store)
  // Only an open table has an end to count down to. In other modes the hook gets null.
  const left = useSecondsUntil(mode === 'table' ? table?.until : null)
  // The start button is hidden during a search only. It stays below the pill of an open table, and
  // a notice can appear above either.
  return (
    <div className="grid gap-2">
      {notice && (
        <p role="alert" className="small text-balance text-center font-medium text-ink-muted">
          {t(notice)}
        </p>
      )}
      {mode === 'queue' && (
        <Pill
          toy={lobby.toy}
          title={t('lobby.search.title')}
          hint={<SearchTime since={since} active />}
          cancel={t('lobby.search.stop')}
          onOpen={lobby.unfoldSheet}
          onCancel={lobby.stopSearch}
        />
      )}
      {mode === 'table' && (
        <Pill
          toy={lobby.toy}
          title={t('lobby.table.pill', { code: localizeDigits(table?.code ?? '······', locale) })}
          hint={table?.until && <span className="small text-ink-muted tabular-nums">{timerText(left, locale)}</span>}
          cancel={t('lobby.table.leave')}
          onOpen={lobby.unfoldSheet}
          onCancel={lobby.leaveTable}
        />
      )}
      {mode !== 'queue' && children}
    </div>
  )
}

interface PillProps {
  toy?: string
  title: string
  hint: ReactNode
  /**
   * The label of the button that shows only an X.
   */
  cancel: string
  onOpen: () => void
  onCancel: () => void
}

/**
 * Two separate buttons share the card: the wide one with title and hint opens the sheet, the X
 * cancels. `min-w-0` lets the title shrink and be truncated rather than push the X out.
 */
const Pill = ({ toy = '/toys/die-5.webp', title, hint, cancel, onOpen, onCancel }: PillProps) => (
  <Card className="flex items-center gap-3 py-2 ps-3 pe-2 shadow-elev-2">
    <img src={toy} alt="" width={34} height={34} draggable={false} className="lobby-die object-contain" />
    <PlainButton className="min-w-0 flex-1 text-start" feel="select" onClick={onOpen}>
      <b className="h3 block truncate">{title}</b>
      {hint}
    </PlainButton>
    <IconButton label={cancel} className="size-11" onClick={onCancel}>
      <X size={22} />
    </IconButton>
  </Card>
)
