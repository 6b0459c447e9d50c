import { type ReactNode, useState } from 'react'
import { ConfirmSheet, type Question } from './ConfirmSheet'

interface Asked extends Question {
  /** Runs while the sheet is still open. */
  run?: () => unknown
}

/**
 * `const [ask, question] = useConfirm()`: render `question` anywhere on the screen, then call `if (await ask({ title, confirm, danger: true
 * })) …`.
 */
export function useConfirm(): [ask: (question: Asked) => Promise<boolean>, question: ReactNode] {
  const [pending, setPending] = useState<(Asked & { open: boolean; answer: (yes: boolean) => void }) | null>(null)
  const ask = (question: Asked) => new Promise<boolean>((answer) => setPending({ ...question, open: true, answer }))
  if (!pending) return [ask, null]
  const { run, answer, ...question } = pending
  return [
    ask,
    <ConfirmSheet
      key="question"
      {...question}
      onConfirm={async () => {
        const done = await run?.()
        if (done !== false) answer(true)
        return done
      }}
      onClose={() => {
        // After a yes, this has no effect.
        answer(false)
        setPending({ ...pending, open: false })
      }}
    />,
  ]
}
