/*
 * Shows the code of a table that waits for a second player, and offers to copy or share an
 * invitation to it. The code arrives as a prop and is kept in local state, from which the link,
 * the displayed code and the disabled buttons follow. Copying and sharing use the same text and
 * link, and both can turn the copy icon into a check mark.
 */
import { Check, Copy, Ellipsis, MessageCircle, MessageSquareText, Plus, Send } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { copyText } from '#/core/device/clipboard'
import { haptic } from '#/core/device/haptics'
import { shareLink } from '#/core/device/share'
import { type ShareApp, shareByApp } from '#/core/device/shareByApp'
import { GAME_NAME_KEYS } from '#/games/platform/gameCatalogue'
import { useMyAvatar, useMyName } from '#/people/ownIdentity'
import { roomShareLink } from '#/rewards/invites/inviteLinks'
import { useInviteStore } from '#/rewards/invites/inviteStore'
import { ShareChannelButton } from '#/rewards/invites/ShareChannelButton'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useT } from '#/ui/i18n/hooks'
import { Avatar } from '#/ui/identity/Avatar'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'

/**
 * The buttons appear in this order. Each `id` also selects its label under `invite.ch.`, so a new
 * channel needs a translation. `more` isn't an app: `send` passes it to the general share
 * function.
 */
const CHANNELS: readonly { id: ShareApp | 'more'; tint: string; icon: ReactNode }[] = [
  { id: 'telegram', tint: '#2aabee', icon: <Send size={20} /> },
  { id: 'whatsapp', tint: '#25d366', icon: <MessageCircle size={20} /> },
  { id: 'sms', tint: 'var(--kv-brand)', icon: <MessageSquareText size={20} /> },
  { id: 'more', tint: 'var(--kv-ink-muted)', icon: <Ellipsis size={20} /> },
]

interface YahtzeeFriendSheetProps {
  open: boolean
  /** Null until the table stands. */
  code: string | null
  onClose: () => void
}

/** A table for two, the other seat still empty: its code, and every way to send it. */
export function YahtzeeFriendSheet({ open, code, onClose }: YahtzeeFriendSheetProps) {
  const t = useT()
  const locale = useLocale()
  const name = useMyName()
  const face = useMyAvatar()
  // Switches the copy button to its check mark. It stays on until a new code is shown or a later
  // copy fails.
  const [copied, setCopied] = useState(false)
  const text = t('gameInvite.incoming.body', { name, game: t(GAME_NAME_KEYS.yahtzee) })
  /** Stays in the sheet while that leaves. */
  const [shown, setShown] = useState(code)
  // Sets state during rendering, so React renders again at once with the new code. The condition
  // must turn false after `setShown`, or the rendering would loop. While the sheet is closed
  // nothing is taken over: if the code becomes null on closing, the old one stays visible. On the
  // next opening a null code is adopted, and the buttons are disabled until a real one arrives.
  if (open && code !== shown) {
    setShown(code)
    setCopied(false)
  }
  // Built even while there is no code, but the copy and channel buttons are disabled then, so such
  // a link isn't sent. The store hook among the arguments must run on every render, so this call
  // can't move behind a condition.
  const link = roomShareLink(
    shown ?? '',
    useInviteStore((invites) => invites.code),
  )

  async function copy(): Promise<void> {
    // The clipboard gets one string, with the link after the text. The share functions receive the
    // two separately.
    const done = await copyText(`${text} ${link}`)
    haptic(done ? 'success' : 'warning')
    // Takes the result as it is, so a failed copy also removes an earlier check mark.
    setCopied(done)
  }
  // The general share function can report `copied` instead of a share. The copy button then shows
  // its check mark, as if it had been tapped itself.
  async function send(channel: ShareApp | 'more'): Promise<void> {
    haptic('select')
    if (channel !== 'more') await shareByApp(channel, text, link)
    else if ((await shareLink({ title: t(GAME_NAME_KEYS.yahtzee), text, url: link })) === 'copied') setCopied(true)
  }

  return (
    <Sheet tall open={open} onClose={onClose} title={t('yz.home.friend')}>
      <div className="flex flex-col items-center gap-5 pb-2 text-center">
        <div className="flex items-start gap-4">
          <span className="flex w-22 flex-col items-center">
            <Avatar {...face} size={72} frame="var(--kv-brand)" />
            <b className="small mt-2 max-w-full truncate">{name}</b>
          </span>
          <img src="/toys/die-5.webp" alt="" width={48} height={48} draggable={false} className="mt-3" />
          <span className="flex w-22 flex-col items-center">
            <span className="grid size-18 place-items-center rounded-full border-2 border-line-strong border-dashed text-ink-faint">
              <Plus aria-hidden="true" size={26} />
            </span>
          </span>
        </div>
        <p className="max-w-80 text-balance text-ink-muted">{t('yz.friend.waiting')}</p>
        <div className="flex w-full gap-2.5">
          <bdi
            dir="ltr"
            className="grid h-14 min-w-0 flex-1 place-items-center rounded-field border-[1.5px] border-brand/40 border-dashed font-bold text-[26px] tracking-[0.2em]"
          >
            {shown ? localizeDigits(shown, locale) : '••••••'}
          </bdi>
          <Button variant="primary" size="lg" className="h-14 w-14 px-0" aria-label={t('invite.copy')} disabled={!shown} onClick={copy}>
            {copied ? <Check size={21} /> : <Copy size={21} />}
          </Button>
        </div>
        <div className="flex w-full justify-around">
          {CHANNELS.map(({ id, tint, icon }) => (
            <ShareChannelButton key={id} label={t(`invite.ch.${id}`)} tint={tint} icon={icon} disabled={!shown} onClick={() => send(id)} />
          ))}
        </div>
      </div>
    </Sheet>
  )
}
