import { type CSSProperties, memo, type ReactNode } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { kindOf, NO_STYLE, type StyleLook } from '#/ui/rules/styleCatalogue'
import { languageOf } from '#/ui/text/asWritten'
import './worn.css'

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
  // Told to the style sheet too: the colours begin where the name does, whichever way the page runs.
  const lang = typeof children === 'string' ? languageOf(children) : undefined
  const dir = lang && (lang === 'fa' ? 'rtl' : 'ltr')
  if (kind) {
    // A colour of the caller's would cover the worn one.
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
