/*
 * Lets the user pick a level and a colour, and turns both into the address of a new bot game. The
 * level, the highest beaten level and the unfinished game come from the chess store, while the
 * wished colour and the open question are local. Choosing a level writes to the store at once, but
 * the address is built only at the start. If a game is unfinished, the start button opens a sheet
 * first, and the new game starts from there.
 */
import { Check, Lock, Play, RotateCcw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { LeaveSheet } from '../../platform/end/LeaveSheet'
import { levelKey } from '../bot/botGame'
import type { ColorLetter, PieceLetter } from '../rules/pieces'
import { useChessStore } from '../table/chessSettingsStore'
import { PieceIcon } from '../table/PieceIcon'

const LEVELS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10]
/** Stronger pieces stand for stronger levels. */
const LEVEL_PIECES: readonly PieceLetter[] = ['p', 'p', 'n', 'n', 'b', 'b', 'r', 'r', 'q', 'k']

/**
 * The letter r leaves the colour to chance; startBotGame turns it into w or b, so it never gets
 * into the address.
 */
type Wish = ColorLetter | 'r'

const Dot = ({ color }: { color: ColorLetter }) => (
  <i className="block size-3 rounded-full inset-ring inset-ring-line-strong" style={{ background: `var(--ch-${color})` }} />
)

interface BotCardProps {
  /** Called with the highest unlocked level when the user taps a locked one, and with null when they choose an unlocked one. */
  onLocked: (highest: number | null) => void
}

/** Starts or resumes a game against the computer. */
export function BotCard({ onLocked }: BotCardProps) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { level, beaten, local, setLevel } = useChessStore()
  const [wish, setWish] = useState<Wish>('r')
  const [asks, setAsks] = useState(false)
  // One level above the highest beaten one is open, up to 10: beaten 0 gives 1, beaten 4 gives 5,
  // and beaten 10 stays at 10.
  const highest = Math.min(10, beaten + 1)
  const isLocked = level > highest
  // The stored level can lie above the unlocked ones, such as level 7 with beaten 2. It is then
  // set back to 3, which makes isLocked false, so the effect doesn't fire again.
  useEffect(() => {
    if (isLocked) setLevel(highest)
  }, [isLocked, highest, setLevel])

  // A locked tile still answers a tap: it warns and reports the highest open level, but the store
  // keeps its level. With highest at 3, a tap on 5 reports 3, while a tap on 2 reports null and
  // selects 2.
  function chooseBotLevel(chosen: number): void {
    haptic(chosen > highest ? 'warning' : 'select')
    onLocked(chosen > highest ? highest : null)
    if (chosen <= highest) setLevel(chosen)
  }

  function startBotGame(): void {
    haptic('medium')
    // Drawn anew at each start, with even chances for both colours.
    const color = wish === 'r' ? (Math.random() < 0.5 ? 'w' : 'b') : wish
    navigate(`/chess/bot?level=${level}&colour=${color}`)
  }

  // Each side's turn is one entry in moves, so half their number, rounded up, gives the full
  // moves: 7 entries show as 4. A stored game without moves counts as none, so it is neither
  // offered for resuming nor asked about before a new start.
  const unfinished = local?.moves.length ? { level: num(local.level), n: num(Math.ceil(local.moves.length / 2)) } : null
  return (
    <section>
      <header className="px-1 pb-2">
        <h2 className="h2">{t('chess.bot.title')}</h2>
        <p className="small text-ink-muted">{t('chess.bot.sub')}</p>
      </header>
      <Card className="overflow-hidden">
        {unfinished && (
          <ListRow
            className="border-line border-b"
            icon={<RotateCcw size={20} />}
            title={t('chess.resume')}
            hint={t('chess.resume.sub', unfinished)}
            onClick={() => navigate('/chess/bot?resume=1')}
          />
        )}
        <Scroller className="mt-1 flex gap-2 px-3">
          {LEVELS.map((each) => (
            <LevelTile
              key={each}
              level={each}
              chosen={each === level}
              beaten={each <= beaten}
              locked={each > highest}
              onClick={() => chooseBotLevel(each)}
            />
          ))}
        </Scroller>
        <div className="grid gap-3 p-3">
          <Segmented<Wish>
            label={t('chess.colour')}
            value={wish}
            onChange={setWish}
            options={[
              { value: 'w', label: t('chess.colour.w'), icon: <Dot color="w" /> },
              { value: 'r', label: t('chess.colour.random') },
              { value: 'b', label: t('chess.colour.b'), icon: <Dot color="b" /> },
            ]}
          />
          <Button
            variant="tonal"
            size="lg"
            block
            icon={<Play size={18} fill="currentColor" />}
            onClick={() => (unfinished ? setAsks(true) : startBotGame())}
          >
            {t('chess.bot.start')} · {t(levelKey(level))}
          </Button>
        </div>
      </Card>
      <LeaveSheet
        open={asks}
        onClose={() => setAsks(false)}
        title={t('chess.replace.title')}
        text={unfinished && t('chess.replace.body', unfinished)}
        stay={t('chess.replace.no')}
        ways={[{ label: t('chess.bot.start'), loses: true, onClick: async () => startBotGame() }]}
        icon={<RotateCcw size={28} />}
      />
    </section>
  )
}

interface LevelTileProps {
  level: number
  chosen: boolean
  beaten: boolean
  locked: boolean
  onClick: () => void
}

/**
 * The lock is told by aria-disabled and not by a disabled attribute, because a tap on a locked
 * tile must still reach onClick to explain itself. Odd levels get a white piece and even ones a
 * black piece, so the two levels that share a kind differ: 3 is a white knight and 4 a black one.
 * LEVEL_PIECES is read at level - 1, so levels must stay within 1 to 10. If a tile were both
 * beaten and locked, the check mark would win over the lock.
 */
function LevelTile({ level, chosen, beaten, locked, onClick }: LevelTileProps) {
  const t = useT()
  const num = useNum()
  return (
    <PlainButton
      aria-pressed={chosen}
      aria-disabled={locked}
      className={cn(
        'relative flex min-w-19 shrink-0 flex-col items-center rounded-2xl px-1 pt-2 pb-2 transition duration-200 ease-kv active:scale-95',
        chosen ? 'tone-brand edge-active bg-brand-soft' : 'bg-fill',
      )}
      onClick={onClick}
    >
      <span className={cn('contents', locked && '*:opacity-40')}>
        <span className="size-9">
          <PieceIcon color={level % 2 ? 'w' : 'b'} kind={LEVEL_PIECES[level - 1]!} />
        </span>
        <b className={cn('h3', chosen && 'text-brand')}>{num(level)}</b>
        <span className="tiny w-full text-center text-ink-muted">{t(levelKey(level))}</span>
      </span>
      {(beaten || locked) && (
        <span
          className={cn(
            'absolute end-1.5 top-1.5 grid size-4.5 place-items-center rounded-full',
            beaten ? 'bg-success text-surface' : 'bg-surface-3 text-ink-muted',
          )}
        >
          {beaten ? <Check size={12} strokeWidth={3.5} /> : <Lock size={10} strokeWidth={3} />}
        </span>
      )}
    </PlainButton>
  )
}
