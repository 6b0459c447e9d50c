/*
 * Shows the code of a table and lets the user share or copy a link to it. The parent owns open and
 * code; the sheet itself keeps a copy of the code for display and the time of the last copying.
 * Until there is a code, dots take its place and both buttons are disabled.
 */
import { Check, Copy, Send } from 'lucide-react'
import { useEffect, useState } from 'react'
import { copyText } from '#/core/device/clipboard'
import { shareLink } from '#/core/device/share'
import { roomShareLink } from '#/rewards/invites/inviteLinks'
import { useInviteStore } from '#/rewards/invites/inviteStore'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'
import { Spinner } from '#/ui/kit/Spinner'
import type { ChessTimeControl } from '../table/chessSettingsStore'
import { tcName } from './TimeControlPicker'

const COPIED_MS = 1400

interface FriendRoomSheetProps {
  open: boolean
  /** None while the table is being made. */
  code: string
  tc: ChessTimeControl
  onClose: () => void
}

/** A table for a friend, who finds it by its code. */
export function FriendRoomSheet({ open, code, tc, onClose }: FriendRoomSheetProps) {
  const t = useT()
  const locale = useLocale()
  const invite = useInviteStore((invites) => invites.code)
  const [copiedAt, setCopiedAt] = useState(0)
  // Each copying sets a new time, which clears the old timer and starts the full 1400 ms again. A
  // plain true would stay the same on a second tap, and the first timer would end the check mark
  // too early.
  useEffect(() => {
    if (!copiedAt) return
    const timer = setTimeout(() => setCopiedAt(0), COPIED_MS)
    return () => clearTimeout(timer)
  }, [copiedAt])
  /** Stays in the sheet while that leaves. */
  const [shown, setShown] = useState(code)
  // Setting state while rendering makes React render again at once with the new code, and the
  // comparison keeps this from looping. With open false nothing is taken over, so a parent may
  // clear the code as it closes the sheet. The next opening with an empty code brings back the
  // dots.
  if (open && code !== shown) setShown(code)
  // Localized digits are for reading only; the link is built from the plain code.
  const digits = localizeDigits(shown, locale)
  const url = roomShareLink(shown, invite)

  return (
    <Sheet open={open} onClose={onClose} title={t('chess.room.title')}>
      <div className="flex flex-col items-center gap-4 text-center">
        <div className="w-full rounded-card bg-fill px-4 py-4">
          <p className="small text-ink-muted">{t('chess.room.code')}</p>
          <p dir="ltr" className="font-bold text-[38px] text-brand tabular-nums leading-14 tracking-[0.14em]">
            {digits || '······'}
          </p>
        </div>
        <p className="small flex items-center gap-2 text-ink-muted">
          <Spinner size={14} />
          {t('chess.room.wait')} · {t(tcName(tc))}
        </p>
        <div className="flex w-full gap-2.5">
          <Button
            variant="primary"
            size="lg"
            className="min-w-0 flex-[1.4] px-3"
            disabled={!shown}
            icon={<Send size={18} className="mirror" />}
            onClick={() => void shareLink({ title: t('game.chess'), text: t('chess.room.shareText', { code: digits }), url })}
          >
            {t('chess.room.share')}
          </Button>
          <Button
            size="lg"
            className="min-w-0 flex-1 px-3"
            disabled={!shown}
            icon={copiedAt ? <Check size={18} /> : <Copy size={18} />}
            onClick={async () => {
              // The check mark appears only if copying worked.
              if (await copyText(url)) setCopiedAt(Date.now())
            }}
          >
            {t(copiedAt ? 'chess.room.copied' : 'invite.copy')}
          </Button>
        </div>
        <Button variant="ghost" size="lg" block onClick={onClose}>
          {t('chess.room.close')}
        </Button>
      </div>
    </Sheet>
  )
}
