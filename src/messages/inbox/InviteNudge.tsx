import { ChevronRight, Send } from 'lucide-react'
import { useState } from 'react'
import { canPickContact, pickContact } from '#/core/device/contacts'
import { haptic } from '#/core/device/haptics'
import { openExternal } from '#/core/device/openExternal'
import { referralLink, smsInviteUrl } from '#/rewards/invites/inviteLinks'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { useInviteStore } from '#/rewards/invites/inviteStore'
import { useNum, useT } from '#/ui/i18n/hooks'
import { Card } from '#/ui/kit/Card'
import { IconTile } from '#/ui/kit/IconTile'

/** Lets the user invite a friend, and shows the next reward. */
export function InviteNudge() {
  const t = useT()
  const num = useNum()
  const { code, qualified, ladder } = useInviteStore()
  const [failed, setFailed] = useState(false)
  const rung = ladder.find(({ at }) => at > qualified) ?? ladder.at(-1)
  const reward = rung && t(`invite.reward.${rung.kind}`, { n: num(rung.amount ?? 0) })

  async function invite(): Promise<void> {
    haptic('select')
    setFailed(false)
    const text = t('invite.text')
    const url = referralLink(code)
    if (!canPickContact()) return openInviteSheet()
    const contact = await pickContact()
    if (contact.status === 'failed') setFailed(true)
    if (contact.status !== 'picked') return
    if (await openExternal(smsInviteUrl(contact.phone, text, url))) haptic('success')
    else setFailed(true)
  }

  // Without a code, an invited friend can't be counted.
  if (!code) return null
  return (
    <Card>
      <button type="button" className="flex min-h-16 w-full items-center gap-3 px-3 py-2 text-start" onClick={invite}>
        <IconTile tone="gold">
          <Send size={19} className="mirror" />
        </IconTile>
        <span className="min-w-0 flex-1">
          <span className="h3 block truncate">{t('msg.invite.title')}</span>
          {rung && reward && (
            <span className="tiny block truncate text-ink-muted">
              {t('msg.invite.sub', { n: num(Math.max(1, rung.at - qualified)), reward })}
            </span>
          )}
        </span>
        <ChevronRight aria-hidden="true" size={18} className="mirror shrink-0 text-ink-faint" />
      </button>
      {failed && (
        <p role="alert" className="small px-3 pb-3 text-danger">
          {t('msg.invite.failed')}
        </p>
      )}
    </Card>
  )
}
