/*
 * Renders the sheet that a user sees while their table waits for others: the ticket with the code,
 * a line about when the match begins, and the ways to share a link. The table's code and the
 * user's own invite code go into one link, which both the share row and the copy button send. The
 * sharing part needs a session, and the row with the stay and leave buttons needs `onLeave`.
 * `Ticket` gets the table's data as props, but reads the avatar, the name and the gift from stores
 * itself.
 */
import { useMyAvatar, useMyName } from '#/account/ownIdentity'
import { useSecondsUntil } from '#/core/clock/useNow'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { timerText } from '#/core/text/durations'
import { InviteLadder } from '#/rewards/invites/InviteLadder'
import { roomShareLink } from '#/rewards/invites/inviteLinks'
import { hydrateInvite, useInviteStore } from '#/rewards/invites/inviteStore'
import { Avatar } from '#/ui/identity/Avatar'
import { Button } from '#/ui/kit/buttons/Button'
import { CopyButton } from '#/ui/kit/buttons/CopyButton'
import { ShareRow } from '#/ui/kit/buttons/ShareRow'
import { CurrencyAmount } from '#/ui/kit/currency/CurrencyAmount'
import { DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { gameOf } from '../games'
import './lobby.css'

interface FriendRoomTicketSheetProps {
  open: boolean
  game: string
  /** The kind of match, if the game has several. */
  kind?: string
  /** Null while the table is being created. */
  code: string | null
  /** When the table closes. */
  until?: number | null
  /** Says when the match begins. Default: the text for a private table. */
  waiting?: TextKey
  /** Closes the sheet; the table stays open. */
  onClose: () => void
  /**
   * Leaves the table, unlike `onClose`. Without it, neither the stay nor the leave button is
   * rendered, and the sheet can only be closed.
   */
  onLeave?: () => void
  /** Called when the link was shared or copied. */
  onShared?: () => void
}

/** The ticket to a table, with every way to send it to a friend. */
export function FriendRoomTicketSheet({ open, game, kind, code, until, waiting, onClose, onLeave, onShared }: FriendRoomTicketSheetProps) {
  const t = useT()
  // `code` is renamed to `invite`, because the prop `code` already holds the code of the table.
  // `hydratedAt` is null until the store has been filled.
  const { code: invite, qualified, ladder, ladderTail, minLevel, hydratedAt } = useInviteStore()
  const locale = useLocale()
  // A game that `gameOf` doesn't know still gets a usable sheet, with the title key 'game.one' and
  // 2 seats. The seats only decide the default waiting text below: 2 seats give
  // 'lobby.table.waiting', 4 give 'lobby.table.waiting.all'.
  const { name: title = 'game.one', seats = 2 } = gameOf(game) ?? {}
  // `kind` is inserted as it is, so callers must pass text that is already translated. The same
  // name appears on the ticket and in the shared message.
  const name = kind ? `${t(title)} · ${kind}` : t(title)
  // Passes the loader only while the sheet is open and the invite data is still missing, otherwise
  // `false`. A closed sheet thus asks for nothing, and data that is already in the store isn't
  // requested again.
  useLoad(open && hydratedAt === null && hydrateInvite, [])

  // The link can't be built before the table has its code, which is null while the table is being
  // created.
  const link = code ? roomShareLink(code, invite) : ''
  /** Without an account, the table exists only on this phone, and nobody can be invited to it. */
  const isShared = useHasSession()
  // `waiting` wins over the text chosen by the seats. Copying reports `onShared` only if `done` is
  // true, so a failed copy doesn't count as shared. The stay button calls the same `onClose` as
  // the sheet itself.
  return (
    <Sheet tall open={open} onClose={onClose} title={t('lobby.table.title')} tone="grouped">
      <div className="flex flex-col gap-4 [@media(max-height:700px)]:gap-2.5">
        <Ticket game={name} code={code} until={until} />
        <p role="status" className="text-balance text-center text-ink-muted">
          {t(waiting ?? (seats > 2 ? 'lobby.table.waiting.all' : 'lobby.table.waiting'))}
        </p>
        {isShared && (
          <>
            <ShareRow
              title={name}
              text={t('lobby.invite.text', { game: name, code: localizeDigits(code ?? '', locale) })}
              link={link}
              onShared={onShared}
            />
            <CopyButton
              variant="primary"
              size="lg"
              block
              label={t('lobby.table.copy')}
              text={link}
              onCopy={(done) => done && onShared?.()}
            />
          </>
        )}
        {onLeave && (
          <div className="flex gap-2.5">
            <Button size="lg" className="h3 min-w-0 flex-1 px-2" onClick={onClose}>
              {t('lobby.table.stay')}
            </Button>
            <Button variant="ghost" size="lg" className="h3 min-w-0 flex-1 px-2" onClick={onLeave}>
              {t('lobby.table.leave')}
            </Button>
          </div>
        )}
        <InviteLadder invited={qualified} rewards={ladder} tail={ladderTail} />
        {minLevel > 0 && <p className="tiny text-balance text-center text-ink-muted">{t('lobby.table.note')}</p>}
      </div>
    </Sheet>
  )
}

/**
 * The picture of the ticket: host, code, game and remaining time on the main part, and the gift
 * from the invite store on the stub. It has no controls, and shows dots in place of the code while
 * `code` is null.
 */
function Ticket({ game, code, until }: { game: string; code: string | null; until?: number | null }) {
  const t = useT()
  const locale = useLocale()
  const face = useMyAvatar()
  const name = useMyName()
  // Selects a single number, so other changes in the invite store don't render the ticket again
  // through this hook.
  const gift = useInviteStore(({ inviteeDiamonds }) => inviteeDiamonds)
  // Called even without an `until`, because hooks must run in the same order on each render. The
  // line with the time is left out in that case.
  const left = useSecondsUntil(until)
  // The ticket sets its own dark theme, whatever the theme around it. A guest's name is shown
  // alone, while other names are put into the 'lobby.table.host' text. The code sits in a `bdi`
  // with `dir="ltr"`, so that its characters keep their order in languages written from right to
  // left.
  return (
    <div data-theme="dark" className="lobby-ticket">
      <div className="min-w-0 px-4 py-4 [@media(max-height:700px)]:py-2.5">
        <span className="flex items-center gap-2.5">
          <Avatar {...face} size={36} />
          <b className="small min-w-0 truncate">{name === t('me.guest.name') ? name : t('lobby.table.host', { name })}</b>
        </span>
        <span className="tiny mt-3 block opacity-80 [@media(max-height:700px)]:mt-1">{t('lobby.table.code')}</span>
        <b className="block text-[32px] tabular-nums leading-11 [@media(max-height:700px)]:leading-9">
          <bdi dir="ltr" className="tracking-[0.1em]">
            {code ? localizeDigits(code, locale) : '······'}
          </bdi>
        </b>
        <span className="tiny block tabular-nums opacity-80">
          {game}
          {until && <span className="block">{t('lobby.table.until', { time: timerText(left, locale) })}</span>}
        </span>
      </div>
      <div className="lobby-stub">
        <DiamondArt size={40} />
        <b className="h2 tabular-nums">
          <CurrencyAmount currency="gem" value={gift} />
        </b>
        <span className="tiny text-balance leading-tight opacity-80">{t('lobby.table.gift')}</span>
      </div>
    </div>
  )
}
