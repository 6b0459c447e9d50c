import { formatNum, PERSIAN_DIGITS } from '#/core/i18n/format'
import { useLocale } from '#/core/i18n/hooks'
import './SlidingNumber.css'

/** A whole number whose digits roll to their new values. */
export function SlidingNumber({ value, group = true }: { value: number; group?: boolean }) {
  const locale = useLocale()
  const whole = Math.max(0, Math.round(value))
  const glyphs = Array.from(locale === 'fa' ? PERSIAN_DIGITS : '0123456789')
  const digits = Array.from(String(whole), Number)
  return (
    <span className="inline-flex leading-none tabular-nums" dir="ltr">
      <span className="sr-only">{formatNum(whole, locale)}</span>
      {digits.map((digit, k) => {
        const fromRight = digits.length - k
        return (
          <span key={fromRight} className="inline-flex" aria-hidden="true">
            <span className="number-window">
              {/* As wide as the visible digit. */}
              <span className="invisible">{glyphs[digit]}</span>
              <span className="number-column" style={{ transform: `translateY(${digit * -100}%)` }}>
                {glyphs.map((glyph) => (
                  <span key={glyph}>{glyph}</span>
                ))}
              </span>
            </span>
            {group && fromRight > 1 && fromRight % 3 === 1 && (locale === 'fa' ? '٬' : ',')}
          </span>
        )
      })}
    </span>
  )
}
