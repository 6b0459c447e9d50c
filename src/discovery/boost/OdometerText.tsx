import { useState } from 'react'
import './boost.css'

const DIGIT = /\p{Nd}/u

/** A short text whose digits roll when they change. */
export function OdometerText({ text }: { text: string }) {
  const [shown, setShown] = useState({ text, before: text })
  if (shown.text !== text) setShown({ text, before: shown.text })
  return (
    <span className="inline-flex tabular-nums">
      {Array.from(text, (sign, k) => {
        const rolls = DIGIT.test(sign) && shown.before[k] !== undefined && shown.before[k] !== sign
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the digit
          <span key={`${k}${sign}`} className={rolls ? 'odometer-digit' : 'whitespace-pre'}>
            {sign}
          </span>
        )
      })}
    </span>
  )
}
