import { createLucideIcon, RefreshCw } from 'lucide-react'

/** A phone that receives an update. */
const PhoneIcon = createLucideIcon('phone-update', [
  ['rect', { x: 5.5, y: 2, width: 13, height: 20, rx: 3, key: 'phone' }],
  ['path', { d: 'M12 7v7.5M9 11.8l3 3 3-3M10.5 18.5h3', key: 'arrow' }],
])

export const BundleIcon = RefreshCw

const ICONS = { shell: PhoneIcon, bundle: BundleIcon } as const

/** The icon of an update, of the native app or of its web bundle. */
export function UpdateArt({ kind, size = 96 }: { kind: keyof typeof ICONS; size?: number }) {
  const Icon = ICONS[kind]
  return (
    <span className="grid shrink-0 place-items-center" style={{ width: size, height: size }}>
      <span className="inset-shadow-lit grid size-[78%] place-items-center rounded-[26px] bg-brand-soft bg-sheen text-brand shadow-glow-brand">
        <Icon aria-hidden="true" size={Math.round(size * 0.34)} strokeWidth={1.5} />
      </span>
    </span>
  )
}
