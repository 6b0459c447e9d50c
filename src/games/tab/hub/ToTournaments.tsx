import { ChevronRight } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useT } from '#/core/i18n/hooks'
import { ToyArt } from '#/rewards/ToyArt'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useNavigate } from '#/ui/navigation/useNavigate'

/** The button that opens the cups and leagues. */
export function ToTournaments() {
  const t = useT()
  const navigate = useNavigate()
  return (
    <PlainButton
      className="hub-wide mt-3"
      style={{ '--tile': '#ffb92e' } as CSSProperties}
      feel="select"
      onClick={() => navigate('/tournaments')}
    >
      <ToyArt src="/toys/cup-quiz.webp" size={76} fallback={<span />} className="-mt-6 -mb-2" />
      <span className="min-w-0 flex-1 text-start">
        <span className="h3 block">{t('tour.title')}</span>
        <span className="small block text-ink-muted">{t('tour.sub')}</span>
      </span>
      <ChevronRight aria-hidden="true" size={18} className="mirror text-ink-faint" />
    </PlainButton>
  )
}
