import { type CSSProperties, memo, type ReactNode } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { kindOf, NO_STYLE, type StyleLook } from '#/ui/rules/styleCatalogue'
import './worn.css'
import { cn } from '#/ui/kit/cn'

interface StyledNameProps {
  gold?: boolean
  look?: StyleLook
  className?: string
  style?: CSSProperties
  children: ReactNode
}

/** A name in the style that its person wears, else in the ink of gold members, else plain. */
export const StyledName = memo(function StyledName({ gold, look = NO_STYLE, className, style, children }: StyledNameProps) {
  const t = useT()
  const kind = kindOf(look.name)
  if (kind) {
    // A colour of the caller's would cover the worn one.
    const { color: _, ...rest } = style ?? {}
    return (
      <span className={cn(`kv-name is-${kind}`, className)} style={rest}>
        {children}
      </span>
    )
  }
  return (
    <span className={cn('font-bold', gold && 'gold-ink', className)} style={style} title={gold ? t('gold.word') : undefined}>
      {children}
    </span>
  )
})
