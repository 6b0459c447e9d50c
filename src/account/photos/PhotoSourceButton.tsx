/*
 * Draws a large button with an icon, a title and a line below it, for one way of getting a photo.
 */
import type { ReactNode } from 'react'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { IconTile } from '#/ui/kit/pictures/IconTile'

interface PhotoSourceButtonProps {
  icon: ReactNode
  title: string
  /**
   * `PhotoManager` puts a hint here instead of the usual text when a new photo would replace one
   * or there is no room.
   */
  sub: string
  /**
   * Set for both sources at once, during a check or when the slots are full.
   */
  disabled: boolean
  onClick: () => void
}

export const PhotoSourceButton = ({ icon, title, sub, disabled, onClick }: PhotoSourceButtonProps) => (
  <PlainButton
    disabled={disabled}
    className="flex flex-col items-start gap-2.5 rounded-card bg-fill p-3.5 text-start inset-ring inset-ring-line shadow-fill transition duration-200 ease-kv active:scale-[0.97] disabled:opacity-45"
    feel="select"
    onClick={onClick}
  >
    <IconTile>{icon}</IconTile>
    <span>
      <span className="small block font-bold">{title}</span>
      <span className="tiny block text-pretty text-ink-muted">{sub}</span>
    </span>
  </PlainButton>
)
