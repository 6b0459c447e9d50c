/*
 * Draws the lobby's cards that lead elsewhere: playing with a friend, the weekly ranking, an
 * invitation and the shop. The cards do no navigation themselves; a tap calls the handler that the
 * page passed in. The ranking and invitation cards are built on one shared wide card, while the
 * two friend cards use a small upright variant and the promo card has a layout of its own. The
 * ranking card reads the weekly board, and the promo card falls back to the kit in the football
 * store when its picture fails.
 */
import { ChevronRight, Hash, Ticket, Users } from 'lucide-react'
import type { ReactNode } from 'react'
import { useServerBoard } from '#/competitions/ranking/useBoards'
import { useDigits, useLocale, useNum, useT } from '#/core/i18n/hooks'
import { useHasSession } from '#/core/session/tokens'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { useImageError } from '#/ui/kit/pictures/useImageError'
import { useFootballStore } from '../footballStore'
import { KitArt } from '../stage/KitArt'
import './lobby.css'

interface DoorProps {
  art: ReactNode
  title: string
  /**
   * Takes a node rather than a plain string, so a caller can pass formatted content as well as a
   * translated sentence.
   */
  line: ReactNode
  /**
   * Replaces the chevron at the end of the card. Undefined or null brings the chevron back, which
   * the ranking card relies on while it has no leaders to show.
   */
  end?: ReactNode
  className?: string
  /**
   * Receives the click event, because the card hands this straight to its button.
   */
  onClick: () => void
}

/** A card that opens another page or sheet. */
export const Door = ({ art, title, line, end, className = '', onClick }: DoorProps) => (
  <PlainButton className={`fb-door ${className}`} feel="select" onClick={onClick}>
    {art}
    <span className="min-w-0 flex-1">
      <span className="h3 block">{title}</span>
      <span className="small block text-pretty text-ink-muted leading-5">{line}</span>
    </span>
    {end ?? <ChevronRight aria-hidden="true" size={18} className="mirror shrink-0 text-ink-faint" />}
  </PlainButton>
)

/** Two ways to play with a friend: open a table, or enter a code. */
export function FriendDoors({ onFriend, onCode }: { onFriend: () => void; onCode: () => void }) {
  const t = useT()
  return (
    <div className="grid grid-cols-2 gap-2.5">
      <SmallDoor icon={<Users size={20} />} title={t('football.lobby.friend')} line={t('football.lobby.friend.sub')} onClick={onFriend} />
      <SmallDoor icon={<Hash size={20} />} title={t('football.lobby.code')} line={t('football.lobby.code.sub')} onClick={onCode} />
    </div>
  )
}

/**
 * A const arrow function may stand below the component that uses it, because it is looked up when
 * that component renders, after the module has loaded. The click is wrapped so that the handler is
 * called without the event; the lobby page passes one of its lobby's own functions here directly.
 */
const SmallDoor = ({ icon, title, line, onClick }: { icon: ReactNode; title: string; line: string; onClick: () => void }) => (
  <PlainButton className="fb-door is-small" feel="select" onClick={() => onClick()}>
    <IconTile>{icon}</IconTile>
    <span className="h3 block">{title}</span>
    <span className="tiny block text-pretty text-ink-muted">{line}</span>
  </PlainButton>
)

/** The user's rank this week, and the leaders. */
export function RankDoor({ onOpen }: { onOpen: () => void }) {
  const t = useT()
  const num = useNum()
  const digits = useDigits()
  // The board is falsy until there is something to read, so the uses below guard against that.
  const board = useServerBoard('football', 'week')
  // Tells two reasons for a missing board apart. With a session the board may still come, so the
  // line holds a non-breaking space that keeps its height; without one the card says at once that
  // there is no rank.
  const hasAccount = useHasSession()
  // Null covers a missing board, a board without rows, and a user whose own rank is null. The rank
  // line needs both a board and a rank: with rank 4 and 7 wins it shows those two numbers, and a
  // loaded board without a rank shows the "none" text. The leaders are drawn separately from the
  // first three rows, with z-indexes 3, 2 and 1, so that the first place lies on top of the
  // overlapping avatars and alone carries the badge.
  const rank = board?.rows.length ? board.me.rank : null
  return (
    <Door
      art={<img src="/toys/trophy.webp" alt="" width={48} height={48} draggable={false} className="shrink-0" />}
      title={t('football.lobby.tab.ranking')}
      line={
        board && rank !== null
          ? t('football.lobby.rank.line', { rank: digits(rank), n: num(board.me.wins) })
          : board || !hasAccount
            ? t('football.lobby.rank.none')
            : '\u00a0'
      }
      end={
        board?.rows.length ? (
          <span aria-hidden="true" className="flex shrink-0">
            {board.rows.slice(0, 3).map(({ person }, place) => (
              <span key={person.id} className="-ms-2.5 relative rounded-full ring-2 ring-ground first:ms-0" style={{ zIndex: 3 - place }}>
                <PersonAvatar person={person} size={34} className="block" />
                {place === 0 && (
                  <b className="tiny -bottom-1.5 absolute inset-x-0 mx-auto grid size-4.5 place-items-center rounded-full bg-gold-bright text-on-gold">
                    {num(1)}
                  </b>
                )}
              </span>
            ))}
          </span>
        ) : undefined
      }
      onClick={onOpen}
    />
  )
}

/**
 * Same card as the ranking one, with an icon tile in place of a picture and the default chevron at
 * its end.
 */
export function TicketDoor({ onOpen }: { onOpen: () => void }) {
  const t = useT()
  return (
    <Door
      art={
        <IconTile tone="live" className="size-12">
          <Ticket size={24} />
        </IconTile>
      }
      title={t('football.lobby.invite.title')}
      line={t('football.lobby.invite.sub')}
      onClick={onOpen}
    />
  )
}

/** Leads to the shop. If the promo image is missing, it shows the user's own items. */
export function KitPromoCard({ onOpen }: { onOpen: () => void }) {
  const t = useT()
  const locale = useLocale()
  // The picture is chosen by locale, so the locale "en" gives team.en.webp. The English picture
  // has a different height from the others, 389 against 369 at a width of 1400, and the height
  // attribute below follows that so the browser reserves the right shape before loading.
  const src = `/game/football/promo/team.${locale}.webp`
  // The hook is given the path, and its marker is called from the image's error event. Once the
  // picture counts as missing, the button also drops its picture class, since its content is then
  // text and separate artwork.
  const [isMissing, markMissing] = useImageError(src)
  return (
    <PlainButton data-theme="dark" className={isMissing ? 'fb-promo text-ink' : 'fb-promo is-picture'} feel="select" onClick={onOpen}>
      {isMissing ? (
        <OwnKit />
      ) : (
        <img
          src={src}
          alt={t('football.lobby.promo.title')}
          width={1400}
          height={locale === 'en' ? 389 : 369}
          draggable={false}
          onError={markMissing}
        />
      )}
    </PlainButton>
  )
}

/**
 * Fallback content of the promo card. It sits inside that card's button, so it holds no controls
 * of its own, and its artwork is hidden from screen readers because the title and subtitle already
 * say what the card is.
 */
function OwnKit() {
  const t = useT()
  // Selects just the kit from the store, since the formation and match length play no part here.
  const { club, ball, stadium } = useFootballStore(({ kit }) => kit)
  return (
    <>
      <span className="min-w-0 flex-1 text-start">
        <span className="h2 block">{t('football.lobby.promo.title')}</span>
        <span className="small block opacity-85">{t('football.lobby.promo.sub')}</span>
      </span>
      <span aria-hidden="true" className="fb-promo-things">
        <KitArt kind="stadium" id={stadium} size={62} />
        <KitArt kind="club" id={club} size={64} round={false} />
        <KitArt kind="ball" id={ball} size={46} round={false} />
        <img src="/toys/coin.webp" alt="" width={30} height={30} draggable={false} />
      </span>
    </>
  )
}
