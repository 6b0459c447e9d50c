import { ChevronRight, Send } from 'lucide-react'
import { useState } from 'react'
import { canPickContact, pickContact } from '#/core/device/contacts'
import { haptic } from '#/core/device/haptics'
import { openExternal } from '#/core/device/openExternal'
import { useNum, useT } from '#/core/i18n/hooks'
import { referralLink, smsInviteUrl } from '#/rewards/invites/inviteLinks'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { useInviteStore } from '#/rewards/invites/inviteStore'
import { nextInviteReward } from '#/rewards/invites/nextInviteReward'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { IconTile } from '#/ui/kit/pictures/IconTile'

/** Lets the user invite a friend, and shows the next reward. */
export function InviteNudge() {
  const t = useT()
  const num = useNum()
  const { code, qualified, ladder, ladderTail } = useInviteStore()
  const [error, setError] = useState<'msg.invite.failed' | 'msg.invite.noNumber' | null>(null)
  const next = nextInviteReward(ladder, ladderTail, qualified)
  const reward = next && t(`invite.reward.${next.reward.kind}`, { n: num(next.reward.amount ?? 0) })

  async function inviteContact(): Promise<void> {
    setError(null)
    const text = t('invite.text')
    // Text messages are charged by their length.
    const url = referralLink(code, null)
    // biome-ignore lint/plugin: still in the tap
    if (!canPickContact()) return openInviteSheet()
    const contact = await pickContact()
    if (contact.status === 'failed') setError('msg.invite.failed')
    if (contact.status === 'noNumber') setError('msg.invite.noNumber')
    if (contact.status !== 'picked') return
    if (await openExternal(smsInviteUrl(contact.phone, text, url))) haptic('success')
    else setError('msg.invite.failed')
  }

  // Without a code, an invited friend can't be counted.
  if (!code) return null
  return (
    <Card>
      <PlainButton className="flex min-h-16 w-full items-center gap-3 px-3 py-2 text-start" feel="select" onClick={inviteContact}>
        <IconTile tone="gold">
          <Send size={19} className="mirror" />
        </IconTile>
        <span className="min-w-0 flex-1">
          <span className="h3 block truncate">{t('msg.invite.title')}</span>
          {next && reward && (
            <span className="tiny block truncate text-ink-muted">{t('msg.invite.sub', { n: num(next.need), reward })}</span>
          )}
        </span>
        <ChevronRight aria-hidden="true" size={18} className="mirror shrink-0 text-ink-faint" />
      </PlainButton>
      {error && (
        <p role="alert" className="small px-3 pb-3 text-danger">
          {t(error)}
        </p>
      )}
    </Card>
  )
}
