import { useNum } from '#/core/i18n/hooks'
import { cn } from '../cn'
import { TONES, type Tone } from '../tones'

interface CountProps {
  value: number
  /** Higher numbers show as "99+". */
  most?: number
  tone?: Tone
  className?: string
}

/** A number in a small circle with the height of a line. Hidden if it is 0. */
export function Count({ value, most = 99, tone = 'love', className }: CountProps) {
  const num = useNum()
  if (value <= 0) return null
  return (
    <b
      className={cn(
        TONES[tone],
        'soft:tiny inline-block min-w-[1lh] rounded-full soft:bg-tone-fill px-[5px] text-center soft:leading-[18px] soft:text-on-tone',
        className,
      )}
    >
      {value > most ? `${num(most)}+` : num(value)}
    </b>
  )
}
