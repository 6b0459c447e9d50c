/*
 * Shows a friend's table as a ticket with its code, and offers several ways to send the
 * invitation. The text and link come from the table's code, and the diamonds and the ladder of
 * rewards from the invite store, which is loaded when the sheet first needs it. A press on a
 * channel either shares directly or copies the invitation and opens the app's page. What was
 * copied is remembered briefly, to show a check mark and a hint.
 */
import { Check, Copy, Ellipsis, MessageCircle, MessageSquareText, Send } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { copyText } from '#/core/device/clipboard'
import { haptic } from '#/core/device/haptics'
import { openAway } from '#/core/device/openExternal'
import { shareLink } from '#/core/device/share'
import { shareByApp } from '#/core/device/shareByApp'
import { InstagramGlyph } from '#/rewards/invites/InstagramGlyph'
import { InviteLadder } from '#/rewards/invites/InviteLadder'
import { hydrateInvite, useInviteStore } from '#/rewards/invites/inviteStore'
import { ShareChannelButton } from '#/rewards/invites/ShareChannelButton'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useNum, useT } from '#/ui/i18n/hooks'
import { Avatar } from '#/ui/identity/Avatar'
import { DiamondArt } from '#/ui/identity/CurrencyArt'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'
import { clockText } from './clockText'
import { useBriefly, useTableInvite } from './tableInvite'
import './ticket.css'

/**
 * The ids are also the ends of translation keys, such as invite.ch.sms, so a new one needs a label
 * there and an entry in LOOKS.
 */
type Channel = 'telegram' | 'rubika' | 'whatsapp' | 'instagram' | 'sms' | 'more'
/**
 * These icons are created while the module loads. HexagonGlyph stands further down and works here
 * because function declarations are hoisted, while a const arrow function in its place would
 * throw.
 */
const LOOKS: Record<Channel, { tint: string; icon: ReactNode }> = {
  telegram: { tint: '#2aabee', icon: <Send size={20} /> },
  rubika: { tint: '#7a4be0', icon: <HexagonGlyph /> },
  whatsapp: { tint: '#25d366', icon: <MessageCircle size={20} /> },
  instagram: { tint: '#e1306c', icon: <InstagramGlyph /> },
  sms: { tint: 'var(--kv-brand)', icon: <MessageSquareText size={20} /> },
  more: { tint: 'var(--kv-ink-muted)', icon: <Ellipsis size={20} /> },
}
/** Apps that take no text from outside: it is copied, and their page is opened. */
const PAGES: Partial<Record<Channel, string>> = { rubika: 'https://web.rubika.ir/', instagram: 'https://www.instagram.com/' }

/**
 * How long the check mark stays in place of the icon, passed to useBriefly.
 */
const COPIED_MS = 1800

/** True also where the phone doesn't say. */
function isTehranTimeZone(): boolean {
  // Decides which of two apps is offered: rubika in this time zone, whatsapp in others.
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone === 'Asia/Tehran'
  } catch {
    // If the lookup throws, the answer is true, so the row shows rubika.
    return true
  }
}

interface FriendRoomTicketSheetProps {
  open: boolean
  onClose: () => void
  /** None while the table is being made. */
  code: string | null
  /** Until the table closes, where the caller shows that. */
  secondsLeft: number | null
  hostName: string
  /**
   * Spread into the Avatar, so its keys have to match that component's props.
   */
  hostFace: { src: string; fallback: string }
}

/** A friend's table as a ticket to it, and every way to send that. */
export function FriendRoomTicketSheet({ open, onClose, code, secondsLeft, hostName, hostFace }: FriendRoomTicketSheetProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  // The whole store is used without a selector, so any change in it draws the sheet again.
  const { qualified, ladder, ladderTail, inviteeDiamonds, minLevel, hydratedAt } = useInviteStore()
  const { text, link } = useTableInvite(code)
  // One value for all the buttons, so a new copy takes the check mark away from the one before. It
  // holds the channel's id, or 'link' for the big button.
  const [copied, sayCopied] = useBriefly<Channel | 'link'>(COPIED_MS)
  // Built once per mount, in the order in which the buttons stand. The time zone is therefore
  // asked once and the row doesn't change while the sheet is in use.
  const [channels] = useState<readonly Channel[]>(() => [
    'telegram',
    isTehranTimeZone() ? 'rubika' : 'whatsapp',
    'instagram',
    'sms',
    'more',
  ])

  // True while the sheet is open and the invite data was never loaded. The effect depends on this
  // flag alone, so other renders don't start another load. If a load leaves hydratedAt at null,
  // closing and opening the sheet tries again.
  const unread = open && hydratedAt === null
  useEffect(() => {
    if (unread) void hydrateInvite()
  }, [unread])

  // Returns whether something was really copied, which send needs to know before it leaves the
  // app.
  async function copy(what: Channel | 'link'): Promise<boolean> {
    // An empty link counts as a failure and the clipboard isn't touched. The big button copies the
    // bare link, while a channel gets the text, a space and the link, ready to paste as a message.
    const done = link !== '' && (await copyText(what === 'link' ? link : `${text} ${link}`))
    haptic(done ? 'success' : 'warning')
    if (done) sayCopied(what)
    return done
  }

  // Three ways out: 'more' opens the general share, telegram, whatsapp and sms get the text and
  // link handed over, and the two apps in PAGES get a copy.
  async function send(channel: Channel): Promise<void> {
    haptic('select')
    const page = PAGES[channel]
    if (channel === 'more') {
      // shareLink can end in a copy instead of a share. The check mark appears just for that
      // result.
      if ((await shareLink({ title: t('game.football'), text, url: link })) === 'copied') sayCopied('more')
    } else if (channel === 'telegram' || channel === 'whatsapp' || channel === 'sms') await shareByApp(channel, text, link)
    else if (page && (await copy(channel))) await openAway(page)
  }

  return (
    <Sheet tall open={open} onClose={onClose} title={t('football.ticket.title')} tone="grouped">
      <div className="flex flex-col gap-5">
        <p className="-mt-2 text-balance text-center text-ink-muted">{t('football.ticket.sub')}</p>
        <div data-theme="dark" className="fb-ticket">
          <div className="min-w-0 px-4 py-4">
            <span className="flex items-center gap-2.5">
              <Avatar {...hostFace} size={40} />
              <b className="small min-w-0 truncate">{t('football.ticket.host', { name: hostName })}</b>
            </span>
            <span className="tiny mt-3 block opacity-80">{t('football.lobby.code.title')}</span>
            <b className="block text-[30px] tabular-nums leading-10">
              <bdi dir="ltr" className="tracking-[0.1em]">
                {code ? localizeDigits(code, locale) : '······'}
              </bdi>
            </b>
            <span className="tiny block tabular-nums opacity-80">
              {secondsLeft === null ? t('game.football') : t('football.ticket.open', { time: clockText(secondsLeft) })}
            </span>
          </div>
          <div className="fb-ticket-stub">
            <DiamondArt size={44} />
            <b className="h2 tabular-nums">{num(inviteeDiamonds)}</b>
            <span className="tiny text-balance leading-tight opacity-80">{t('football.ticket.gift')}</span>
          </div>
        </div>
        <div>
          <div className="flex justify-between">
            {channels.map((id) => (
              <ShareChannelButton
                key={id}
                label={t(`invite.ch.${id}`)}
                tint={LOOKS[id].tint}
                icon={copied === id ? <Check size={20} /> : LOOKS[id].icon}
                disabled={!code}
                onClick={() => void send(id)}
              />
            ))}
          </div>
          {(copied === 'instagram' || copied === 'rubika') && (
            <p role="status" className="small pt-2.5 text-center text-ink-muted">
              {t('invite.ch.copied.hint')}
            </p>
          )}
        </div>
        <InviteLadder invited={qualified} rewards={ladder} tail={ladderTail} />
        <Button
          variant="tonal"
          size="lg"
          block
          disabled={!code}
          icon={copied === 'link' ? <Check size={19} /> : <Copy size={19} />}
          onClick={() => void copy('link')}
        >
          {t(copied === 'link' ? 'football.room.copied' : 'football.ticket.copy')}
        </Button>
        {minLevel > 0 && <p className="tiny text-balance text-center text-ink-muted">{t('football.ticket.note', { n: num(minLevel) })}</p>}
      </div>
    </Sheet>
  )
}

/**
 * Takes its stroke and fill from currentColor, so the button around it decides the colour.
 */
function HexagonGlyph() {
  return (
    <svg aria-hidden="true" width="19" height="19" viewBox="0 0 24 24" strokeLinejoin="round">
      <path d="M12 2.8 20 7.4v9.2l-8 4.6-8-4.6V7.4Z" fill="none" stroke="currentColor" strokeWidth="2" />
      <path d="M12 8.2 15.4 10v4L12 15.8 8.6 14v-4Z" fill="currentColor" />
    </svg>
  )
}
