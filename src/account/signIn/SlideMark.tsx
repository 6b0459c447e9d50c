import type { ReactNode } from 'react'
import './slideMark.css'

/** All in the same style: a lit shape, its shadow and a highlight. */
const MARKS: Record<'near' | 'play' | 'post', ReactNode> = {
  near: (
    <>
      <g fill="none" stroke="#ffb45c" strokeWidth="3.6" strokeLinecap="round">
        <path d="M9.2 12.5 7 7.4M12.8 11 11.6 4.6M16.4 11.2 16.8 5M19.6 13l1.9-5.2" />
        <path d="M8.8 17.8 4.6 14.6" strokeWidth="4" />
      </g>
      <path d="M7.4 12.6c4-2.6 9.8-2.6 14 .2 1.2 6.4-1.6 11.6-7.2 11.6-4.2 0-7-3-8.2-7.4Z" fill="#ffc675" />
      <path d="M11 17.6c2.4-2 5.4-2.2 8-.8" fill="none" stroke="#d9822b" strokeWidth="1.3" strokeLinecap="round" />
    </>
  ),
  play: (
    <>
      <path d="m13 2.5 9.5 5v11L13 23.5l-9.5-5v-11Z" fill="#6a3df0" />
      <path d="m13 2.5 9.5 5L13 12.5 3.5 7.5Z" fill="#b9a6ff" />
      <path d="M13 12.5v11l-9.5-5v-11Z" fill="#8b6cff" />
      <g fill="#fff">
        <ellipse cx="13" cy="7.5" rx="2.1" ry="1.2" />
        <ellipse cx="6.2" cy="12.2" rx="1.1" ry="1.5" />
        <ellipse cx="10.2" cy="18.6" rx="1.1" ry="1.5" />
        <ellipse cx="15.8" cy="19" rx="1.1" ry="1.5" />
        <ellipse cx="17.8" cy="15.3" rx="1.1" ry="1.5" />
        <ellipse cx="19.8" cy="11.6" rx="1.1" ry="1.5" />
      </g>
    </>
  ),
  post: (
    <>
      <rect x="3.5" y="3" width="16" height="20" rx="3" fill="#ffe6ec" />
      <rect x="6" y="5.5" width="11" height="8" rx="1.8" fill="#ff7a9c" />
      <path d="m6 12 3.2-3.6 2.6 2.6 1.6-1.4L17 12.6a1.8 1.8 0 0 1-1.8.900H7.8A1.8 1.8 0 0 1 6 12Z" fill="#c92d55" />
      <path d="M6.5 17h8M6.5 20h5" stroke="#f0a3b6" strokeWidth="1.6" strokeLinecap="round" />
      <g className="kv-mark-pen">
        <path d="m14 21.5 1-3.7 6.3-6.3 2.7 2.7-6.3 6.3Z" fill="#ffb45c" />
        <path d="m14 21.5 1-3.7 2.7 2.7Z" fill="#3b2350" />
      </g>
    </>
  ),
}

/** The small picture beside a slide's heading. */
export const SlideMark = ({ of, className }: { of: keyof typeof MARKS; className?: string }) => (
  <svg aria-hidden="true" viewBox="0 0 26 26" width="26" height="26" className={className}>
    {MARKS[of]}
  </svg>
)
