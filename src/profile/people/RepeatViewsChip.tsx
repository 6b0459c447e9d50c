import { Eye } from 'lucide-react'
import { Badge } from '#/ui/kit/text/Badge'

/** How often a person has viewed the profile. More views get a more striking colour. */
export function RepeatViewsChip({ n, label }: { n: number; label: string }) {
  const eye = <Eye size={13} aria-hidden="true" />
  if (n <= 1) return <Badge icon={eye}>{label}</Badge>
  if (n === 2)
    return (
      <Badge tone="brand" icon={eye}>
        {label}
      </Badge>
    )
  return (
    <Badge tone="gold" icon={eye} className="bg-gold-fill text-on-gold shadow-glow-gold">
      {label}
    </Badge>
  )
}
