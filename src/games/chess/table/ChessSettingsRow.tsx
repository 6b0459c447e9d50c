import type { ReactNode } from 'react'

/** A line of a settings sheet: what it is, and its control. */
export const ChessSettingsRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex min-h-13 items-center justify-between gap-3">
    <b className="h3">{label}</b>
    {children}
  </div>
)
