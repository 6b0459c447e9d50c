import { useEffect, useState } from 'react'
import { roomShareLink } from '#/rewards/invites/inviteLinks'
import { useInviteStore } from '#/rewards/invites/inviteStore'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, useT } from '#/ui/i18n/hooks'

/** What a friend is sent, with the code of the table. Both are empty until it stands. */
export function useTableInvite(code: string | null): { text: string; link: string } {
  const t = useT()
  const locale = useLocale()
  const invite = useInviteStore((invites) => invites.code)
  if (!code) return { text: '', link: '' }
  return { text: t('football.room.inviteText', { n: localizeDigits(code, locale) }), link: roomShareLink(code, invite) }
}

/** Says for a moment what was just done. */
export function useBriefly<What>(ms: number): [what: What | null, say: (what: What) => void] {
  const [said, setSaid] = useState<{ what: What } | null>(null)
  useEffect(() => {
    if (!said) return
    const timer = setTimeout(() => setSaid(null), ms)
    return () => clearTimeout(timer)
  }, [said, ms])
  return [said?.what ?? null, (what) => setSaid({ what })]
}
