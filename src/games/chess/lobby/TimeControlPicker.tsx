/*
 * Describes each chess time control in one table and draws the picker from it. The picker has no
 * state of its own: value marks the chosen tile, and a tap reports its id through onChange.
 * CHESS_TC_IDS decides which tiles appear and in what order, not the table. tcName lets other
 * screens use the same names.
 */
import { CalendarDays, Clock, type LucideIcon, Timer, Zap } from 'lucide-react'
import { type Translate, useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { TONES, type Tone } from '#/ui/kit/tones'
import { CHESS_TC_IDS, type ChessTimeControl } from '../table/chessSettingsStore'

interface TimeControl {
  name: TextKey
  Icon: LucideIcon
  tone: Tone
  /**
   * A function instead of a finished text, because the table is built once while language and
   * digits are known only at rendering. For blitz it puts 3 in n and 2 in s.
   */
  detail: (t: Translate, num: (value: number) => string) => string
}

/**
 * The Record type demands an entry for each time control, so a new one doesn't compile until it is
 * described here. The numbers only fill the texts.
 */
const TIME_CONTROLS: Record<ChessTimeControl, TimeControl> = {
  bullet: { name: 'chess.tc.bullet', Icon: Zap, tone: 'warning', detail: (t, num) => t('chess.tc.min', { n: num(1) }) },
  blitz: { name: 'chess.tc.blitz', Icon: Timer, tone: 'love', detail: (t, num) => t('chess.tc.inc', { n: num(3), s: num(2) }) },
  rapid: { name: 'chess.tc.rapid', Icon: Clock, tone: 'info', detail: (t, num) => t('chess.tc.min', { n: num(10) }) },
  daily: { name: 'chess.tc.daily', Icon: CalendarDays, tone: 'live', detail: (t, num) => t('chess.tc.day', { n: num(24) }) },
}
/**
 * Gives the key and not the text, so callers translate it as they render and follow a change of
 * language.
 */
export const tcName = (tc: ChessTimeControl): TextKey => TIME_CONTROLS[tc].name

/** The four time controls to choose from. */
export function TimeControlPicker({ value, onChange }: { value: ChessTimeControl; onChange: (tc: ChessTimeControl) => void }) {
  const t = useT()
  const num = useNum()
  return (
    <div className="grid grid-cols-2 gap-2.5">
      {CHESS_TC_IDS.map((tc) => {
        const { name, Icon, tone, detail } = TIME_CONTROLS[tc]
        const chosen = tc === value
        return (
          <PlainButton
            key={tc}
            aria-pressed={chosen}
            className={cn(
              TONES.brand,
              'flex min-h-18 min-w-0 items-center gap-2.5 rounded-card px-3 py-2.5 text-start transition duration-200 ease-kv active:scale-[0.97]',
              chosen ? 'edge-active bg-brand-soft' : 'bg-surface shadow-elev-1 inset-ring inset-ring-line',
            )}
            onClick={() => onChange(tc)}
          >
            <IconTile tone={tone}>
              <Icon size={20} />
            </IconTile>
            <span className="min-w-0">
              <span className={cn('h3 block truncate', chosen && 'text-brand')}>{t(name)}</span>
              <span className="tiny block text-balance text-ink-muted">{detail(t, num)}</span>
            </span>
          </PlainButton>
        )
      })}
    </div>
  )
}
