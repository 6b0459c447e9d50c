import { ChevronRight } from 'lucide-react'
import { useCount, useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { type CatalogueGame, GAME_NAME_KEYS, GAME_WHAT_KEYS, type GameId, seatsFor } from '../gameCatalogue'
import { gameCatalogue } from '../tables'
import { GameArt } from './GameArt'
import { useGamesHub } from './hubStore'

interface GamePickerSheetProps {
  open: boolean
  /** `invite`: the guest has asked the user to play. */
  reason?: 'browse' | 'pick' | 'invite'
  guest?: Person | null
  /** Shows only these games, in this order. */
  only?: readonly string[]
  onClose: () => unknown
  onOpen: (game: GameId) => unknown
}

export function GamePickerSheet({ open, reason = 'browse', guest, only, onClose, onOpen }: GamePickerSheetProps) {
  const t = useT()
  const all = gameCatalogue(useGamesHub(({ catalogue }) => catalogue))
  const games = only ? only.flatMap((id) => all.find((game) => game.id === id) ?? []) : all
  const name = guest ? guest.name : ''
  const title = reason === 'browse' ? t('game.popular') : guest ? t('game.pick.with', { name }) : t('game.pick.title')
  return (
    <Sheet open={open} onClose={onClose} title={title} tall tone="grouped">
      <div className="grid gap-3 pb-2">
        {reason === 'invite' && guest && (
          <Card className="flex items-center gap-3 p-3">
            <PersonAvatar person={guest} presence />
            <p className="min-w-0 flex-1 font-medium">{t('game.invite.pick', { name })}</p>
          </Card>
        )}
        {games.map((game) => (
          <PickerGameCard key={game.id} game={game} onOpen={onOpen} />
        ))}
      </div>
    </Sheet>
  )
}

export function PickerGameCard({ game, onOpen }: { game: CatalogueGame; onOpen: (game: GameId) => unknown }) {
  const t = useT()
  const num = useNum()
  const count = useCount()
  const { id, minutes, players } = game
  const people = players === null ? t('game.seatsN', { n: num(seatsFor(id)) }) : t('game.players', { n: count(players) })
  return (
    <PlainButton
      className="flex items-center gap-3 overflow-hidden rounded-card border border-line bg-surface pe-3 text-start shadow-elev-1 transition-transform active:scale-[0.985]"
      feel="medium"
      onClick={() => onOpen(id)}
    >
      {/* The aspect ratio of the pictures, so that nothing is cropped. */}
      <GameArt game={id} className="m-2 me-0 aspect-5/4 w-28" />
      <span className="min-w-0 flex-1 py-3">
        <span className="h3 block">{t(GAME_NAME_KEYS[id])}</span>
        <span className="small block text-ink-muted">{t(GAME_WHAT_KEYS[id])}</span>
        <span className="tiny mt-1 block text-ink-muted">
          {t('game.minutes', { a: num(minutes[0]), b: num(minutes[1]) })} · {people}
        </span>
      </span>
      <ChevronRight aria-hidden="true" size={18} className="mirror shrink-0 text-ink-faint" />
    </PlainButton>
  )
}
