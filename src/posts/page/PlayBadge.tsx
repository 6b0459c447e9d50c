import { Play } from 'lucide-react'

/** The sign on a paused video. */
export const PlayBadge = ({ size = 64 }: { size?: number }) => (
  <span className="reel-pop pointer-events-none absolute inset-0 z-2 grid place-items-center">
    <span className="over-photo grid place-items-center rounded-full" style={{ width: size, height: size }}>
      <Play aria-hidden="true" size={size * 0.42} fill="currentColor" className="translate-x-[6%]" />
    </span>
  </span>
)
