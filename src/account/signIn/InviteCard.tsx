import { Pencil, Ticket } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { IconButton } from '#/ui/kit/buttons/IconButton'

/** The reward of a captured invite code. */
export function InviteCard({ code, onChange }: { code: string; onChange: () => void }) {
  const t = useT()
  return (
    <section className="flex items-center gap-4 rounded-card bg-cosmic p-4 text-white">
      <span className="grid size-12 shrink-0 -rotate-12 place-items-center rounded-2xl bg-white/15">
        <Ticket aria-hidden="true" size={26} />
      </span>
      <div className="min-w-0 flex-1">
        <h2 className="small font-medium text-white/85">{t('auth.invite.head')}</h2>
        <p className="h1 truncate tracking-[0.18em]">
          <bdi dir="ltr">{code}</bdi>
        </p>
        <p className="tiny text-white/85">{t('auth.invite.sub')}</p>
      </div>
      <IconButton label={t('auth.invite.change')} className="self-start rounded-full bg-white/15 text-white" onClick={onChange}>
        <Pencil aria-hidden="true" size={16} />
      </IconButton>
    </section>
  )
}
