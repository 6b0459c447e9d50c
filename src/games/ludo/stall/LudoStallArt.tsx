import type { CSSProperties } from 'react'
import { DieArt } from '#/games/dice/DieArt'
import { diceSkinOf } from '#/games/dice/diceSkins'
import type { MarketItem } from '#/games/platform/market/stalls/stall'
import { cn } from '#/ui/kit/cn'
import { BlurImage } from '#/ui/kit/pictures/BlurImage'
import { OWN_SEAT } from '../rules/ludoSeats'
import { type LudoLoadout, useLudoLoadout } from './ludoLoadout'
import { pawnArt, pawnSetOf } from './ludoPawnSets'
import { boardThumb, DEFAULT_LUDO_THEME, LUDO_THEMES } from './ludoThemes'
import './ludoStall.css'

interface LudoStallArtProps {
  shelf: string
  item: Pick<MarketItem, 'id'>
}

export function LudoStallArt({ shelf, item: { id } }: LudoStallArtProps) {
  if (shelf === 'dice')
    return (
      <span className="grid size-full place-items-center [container-type:size]">
        <DieArt skin={diceSkinOf(id)} className="[--die:46cqmin]" />
      </span>
    )
  if (shelf === 'pawns') return <BlurImage src={pawnArt(pawnSetOf(id), OWN_SEAT)} fit="contain" className="size-[84%] bg-transparent" />
  return <BlurImage src={boardThumb(LUDO_THEMES[id]!)} className="bg-transparent" />
}

interface LudoTableMockProps extends LudoLoadout {
  small?: boolean
}

/** A preview of a table with these items. */
function LudoTableMock({ boards, pawns, dice, small = false }: LudoTableMockProps) {
  const theme = LUDO_THEMES[boards] ?? DEFAULT_LUDO_THEME
  const pawn = pawnArt(pawnSetOf(pawns), OWN_SEAT)
  const thumb = `url(${boardThumb(theme)})`
  const style = {
    '--plate': `url(${theme.plate})`,
    '--veil': theme.veil,
    '--thumb': thumb,
    '--board': small || !theme.board ? thumb : `url(${theme.board})`,
  } as CSSProperties
  return (
    <span dir="ltr" aria-hidden="true" className={cn('ludo-mock', small && 'is-small')} style={style}>
      <span className="ludo-mock-board" />
      <span className="ludo-mock-things">
        <img src={pawn} alt="" draggable={false} />
        <img src={pawn} alt="" draggable={false} />
        {!small && <img src={pawn} alt="" draggable={false} />}
        <DieArt large={!small} skin={diceSkinOf(dice)} />
      </span>
    </span>
  )
}

/** Shows an item together with the user's equipped ones. */
export function LudoStallPreview({ shelf, item }: LudoStallArtProps) {
  const tried = { ...useLudoLoadout(), [shelf]: item.id }
  return <LudoTableMock {...tried} />
}

export const LudoLoadoutMock = () => <LudoTableMock small {...useLudoLoadout()} />
