import { ArrowLeft, Settings } from 'lucide-react'
import type { ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import '../../platform/table.css'
import './chessChrome.css'

interface ChessScreenProps {
  title: string
  /** Shown below the title. */
  sub?: ReactNode
  onBack: () => void
  onSettings: () => void
  children: ReactNode
}

/** The frame of every chess game: background, back button and settings. It scrolls only in a window that is too low for a large board. */
export function ChessScreen({ title, sub, onBack, onSettings, children }: ChessScreenProps) {
  const t = useT()
  return (
    <div className="chess-screen scrollbar-none absolute inset-0 mx-auto text-ink">
      <header className="chess-head">
        <HeaderButton round label={t('chess.back')} icon={<ArrowLeft size={20} className="mirror" />} onClick={onBack} />
        <div className="min-w-0 flex-1 text-center">
          <h1 className="h2 truncate leading-6">{title}</h1>
          {sub && <p className="small flex items-center justify-center gap-1.5 truncate text-ink-muted leading-4.5">{sub}</p>}
        </div>
        <HeaderButton round label={t('chess.action.settings')} icon={<Settings size={20} />} onClick={onSettings} />
      </header>
      {children}
    </div>
  )
}
