import { useEffect } from 'react'
import { useSearchParams } from 'react-router'
import { preloadSoundGroups } from '#/core/sound/samples'
import { SheetSound } from '#/ui/kit/sheets/SheetSound'
import { BotLudo } from './bot/BotLudo'
import { lobbyOrder } from './lobby/lobbySeats'
import { OnlineLudo } from './online/OnlineLudo'

/** Ludo: an online match with `?match=`, otherwise against the built-in opponents, or one of them with `?seats=2`. `&watch=1` only watches. */
export function LudoGame() {
  const [query] = useSearchParams()
  const match = Number(query.get('match') ?? Number.NaN)
  const watch = query.get('watch') === '1'
  useEffect(() => preloadSoundGroups(['ludo', 'sheet']), [])
  const order = lobbyOrder(Number(query.get('seats')))
  return (
    <SheetSound>{match > 0 ? <OnlineLudo key={match} id={match} watch={watch} /> : <BotLudo watching={watch} order={order} />}</SheetSound>
  )
}
