import { cn } from '#/ui/kit/cn'
import { FORMATIONS, type Formation } from '../rules/formations'

/** The user's half with its five discs, and the goal at the bottom. */
export const FormationArt = ({ formation, className }: { formation: Formation; className?: string }) => (
  <svg aria-hidden="true" viewBox="0 0 100 82" className={cn('rounded-lg', className)}>
    <rect width="100" height="82" fill="var(--kv-pitch)" />
    <path d="M0 21h100M0 62h100" stroke="var(--kv-pitch-alt)" strokeWidth="20.5" />
    <path d="M36 0a14 14 0 0 0 28 0M30 82V66h40v16" fill="none" stroke="var(--kv-pitch-line)" strokeWidth="2" />
    {FORMATIONS[formation].map(([x, y]) => (
      <circle key={`${x} ${y}`} cx={y * 100} cy={80 - x * 100} r="7" fill="var(--kv-pitch-blue)" stroke="white" strokeWidth="2" />
    ))}
  </svg>
)
