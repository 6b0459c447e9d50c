import { MessageSquareWarning, ShieldAlert, ShieldCheck } from 'lucide-react'
import type { AccountNotice } from '#/core/access/accountStore'
import type { Tone } from '#/ui/kit/tones'

/** The icon and colour of a notice. Notices about the user's own reports are good news. */
export function noticeLook({ ref, kind }: AccountNotice): { Icon: typeof ShieldAlert; tone: Tone } {
  if (ref?.kind === 'reports') return { Icon: ShieldCheck, tone: 'brand' }
  return kind === 'sanction' ? { Icon: ShieldAlert, tone: 'danger' } : { Icon: MessageSquareWarning, tone: 'warning' }
}
