import { useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'

/** Kivora's reply to a review. */
export function ReplyBox({ text }: { text: string }) {
  const t = useT()
  return (
    <div className="mt-2 rounded-field bg-brand-soft px-3 py-2">
      <p className="tiny flex items-center gap-1 font-bold text-brand-strong">
        {t('games.reply.by')}
        <VerifiedBadge kind="account" size={14} />
      </p>
      <p {...langAndDir(text)} className="wrap-anywhere small whitespace-pre-wrap [text-align:-webkit-match-parent]">
        {text}
      </p>
    </div>
  )
}
