import type { ComponentProps, CSSProperties, ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'

interface ShareChannelButtonProps extends Omit<ComponentProps<'button'>, 'type'> {
  label: string
  tint: string
  icon: ReactNode
}

export const ShareChannelButton = ({ label, tint, icon, className, ...rest }: ShareChannelButtonProps) => (
  <button
    {...rest}
    type="button"
    className={cn(
      'flex w-15 flex-col items-center gap-1.5 transition-transform duration-150 ease-kv active:scale-95 disabled:opacity-45',
      className,
    )}
    style={{ '--tint': tint } as CSSProperties}
  >
    <span className="grid size-12 place-items-center rounded-2xl bg-(--tint) bg-sheen text-white">{icon}</span>
    <span className="tiny text-balance text-center leading-tight">{label}</span>
  </button>
)
