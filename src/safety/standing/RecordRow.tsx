import type { ReactNode } from 'react'
import { langAndDir } from '#/core/text/langAndDir'
import { Button } from '#/ui/kit/buttons/Button'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import type { Tone } from '#/ui/kit/tones'

interface RecordRowProps {
  icon: ReactNode
  tone: Tone
  title: ReactNode
  /** A small line under the title. */
  line?: string
  /** The moderators' text, which has its own text direction. */
  text?: string | null
  children?: ReactNode
}

/** A sanction or notice in a `ListGroup`. Its height fits the content. */
export const RecordRow = ({ icon, tone, title, line, text, children }: RecordRowProps) => (
  <div className="flex gap-3 px-3 py-3.5">
    <IconTile tone={tone}>{icon}</IconTile>
    <div className="flex min-w-0 flex-1 flex-col items-start gap-1">
      <div className="h3 flex w-full flex-wrap items-center gap-2">{title}</div>
      {line && <p className="tiny text-ink-muted">{line}</p>}
      {text && (
        <p {...langAndDir(text)} className="w-full whitespace-pre-line text-pretty">
          {text}
        </p>
      )}
      {children}
    </div>
  </div>
)

/** A button in such a row. */
export const RowButton = ({ onClick, children }: { onClick: () => void; children: ReactNode }) => (
  <Button variant="tonal" size="sm" className="mt-1.5" onClick={onClick}>
    {children}
  </Button>
)
