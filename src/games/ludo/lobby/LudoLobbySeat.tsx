import { DoorOpen, Plus } from 'lucide-react'
import { type CSSProperties, useState } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { useFlavor } from '#/core/access/flavor'
import { usePercent, useT } from '#/core/i18n/hooks'
import type { DiceSkin } from '#/games/dice/diceSkins'
import { LudoDie } from '#/games/dice/LudoDie'
import { EntranceBurst } from '#/games/platform/style/EntranceBurst'
import type { Person } from '#/people/person'
import { MyStyledName } from '#/rewards/style/MyStyledName'
import { TOY_ART } from '#/rewards/toys'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { pictureName } from '#/ui/kit/pictures/pictureName'
import { OWN_SEAT, seatColor } from '../rules/ludoSeats'

const FACE = 64

interface LudoLobbySeatProps {
  seat: number
  /** Undefined for a free seat, null for an unknown player or the user's own seat. */
  person: Person | null | undefined
  /** The player's throw for the first turn. Undefined before the throws begin. */
  thrown?: { value: number | null }
  skin: DiceSkin
  /** This player has the first turn. */
  first: boolean
  onInvite?: () => void
  onOpen: (person: Person) => void
  /** For the user's own seat, while they can still leave the table. */
  onQuit?: () => void
}

export function LudoLobbySeat({ seat, person, thrown, skin, first, onInvite, onOpen, onQuit }: LudoLobbySeatProps) {
  const t = useT()
  const percent = usePercent()
  const myself = useMePerson()
  const { around } = useFlavor()
  const isOwn = seat === OWN_SEAT
  const style = { '--seat': seatColor(seat) } as CSSProperties
  // The die spins once when its value arrives.
  const value = thrown?.value ?? null
  const [seen, setSeen] = useState(value)
  const [turn, setTurn] = useState(0)
  if (seen !== value) {
    setSeen(value)
    setTurn(turn + 1)
  }

  if (person === undefined)
    return (
      <PlainButton disabled={!onInvite} className="lobby-seat is-free" style={style} feel="select" onClick={() => onInvite?.()}>
        <span className="lobby-face">
          <Plus size={24} />
        </span>
        <span className="small font-bold">{t('ludo.lobby.empty')}</span>
      </PlainButton>
    )
  const name = isOwn || !person ? t('ludo.lobby.you') : person.name
  const seated = isOwn ? myself : person
  const face = (
    <>
      <span className="lobby-face">
        <PersonAvatar person={seated ?? {}} size={FACE} eager />
        <EntranceBurst style={seated?.style} />
        {first && <img src={TOY_ART.crown} {...pictureName(t('ludo.lobby.first', { name }))} alt="" className="lobby-crown" />}
        {thrown && (
          <LudoDie small value={value} turn={turn} ready={isOwn && value === null} rolling={false} skin={skin} className="lobby-throw" />
        )}
      </span>
      {isOwn || !person ? (
        <MyStyledName className="small max-w-full truncate font-bold">{name}</MyStyledName>
      ) : (
        <PersonName person={person} className="small font-bold" />
      )}
    </>
  )
  if (isOwn || !person)
    return (
      <div className="lobby-seat" style={style}>
        {face}
        {isOwn && onQuit && (
          <PlainButton
            aria-label={`${t('ludo.lobby.quit')} — ${t('ludo.lobby.quitHint')}`}
            className="hit tiny inline-flex items-center gap-1"
            feel="select"
            onClick={onQuit}
          >
            <DoorOpen size={13} />
            {t('ludo.lobby.quit')}
          </PlainButton>
        )}
      </div>
    )
  return (
    <PlainButton
      aria-label={t('ludo.player.openActions', { name })}
      className="lobby-seat"
      style={style}
      feel="select"
      onClick={() => onOpen(person)}
    >
      {face}
      {around && person.match > 0 && <span className="tiny">{t('ludo.lobby.match', { p: percent(person.match) })}</span>}
    </PlainButton>
  )
}
