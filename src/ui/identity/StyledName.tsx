import { type CSSProperties, memo, type ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import { kindOf, NO_STYLE, type StyleLook, styleById } from '#/core/rules/styleCatalogue'
import { languageOf } from '#/core/text/langAndDir'
import { cn } from '#/ui/kit/cn'
import './worn.css'

interface StyledNameProps {
  gold?: boolean
  look?: StyleLook
  className?: string
  style?: CSSProperties
  children: ReactNode
}

/** A name in the person's style. Without one, it has the colour of gold members or the normal text colour. */
export const StyledName = memo(function StyledName({ gold, look = NO_STYLE, className, style, children }: StyledNameProps) {
  const t = useT()
  // A later version may have colours that this one lacks.
  const kind = kindOf(styleById(look.name ?? '')?.id)
  // Sets the direction for the style sheet, because the gradient starts where the name does, regardless of the page's direction.
  const lang = typeof children === 'string' ? languageOf(children) : undefined
  const dir = lang && (lang === 'fa' ? 'rtl' : 'ltr')
  if (kind) {
    // The caller's colour would override the person's style.
    const { color: _, ...rest } = style ?? {}
    return (
      <span dir={dir} lang={lang} className={cn(`kv-name is-${kind}`, className)} style={rest}>
        {children}
      </span>
    )
  }
  return (
    <span
      dir={dir}
      lang={lang}
      className={cn('soft:font-bold', gold && 'gold-ink', className)}
      style={style}
      title={gold ? t('gold.word') : undefined}
    >
      {children}
    </span>
  )
})
