import { ChartNoAxesColumn, X } from 'lucide-react'
import { type KeyboardEvent, useRef } from 'react'
import { useDigits, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { langAndDir } from '#/core/text/langAndDir'
import { Chip } from '#/ui/kit/buttons/Chip'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { Input } from '#/ui/kit/fields/Input'
import { isEnter } from '#/ui/kit/fields/isEnter'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { filledOptions, POLL_MIN_OPTIONS, type PollDraft, pollError, withOption, withoutOption } from './poll'

const QUESTION_MAX = 80
const OPTION_MAX = 40

const PRESETS: { label: TextKey; options: TextKey[] }[] = [
  { label: 'compose.ask.preset.yesno', options: ['compose.ask.opt.yes', 'compose.ask.opt.no'] },
  { label: 'compose.ask.preset.either', options: ['compose.ask.opt.first', 'compose.ask.opt.second'] },
  { label: 'compose.ask.preset.own', options: [] },
]
const ERRORS = {
  blocked: 'compose.ask.blocked',
  needQuestion: 'compose.ask.needQuestion',
  short: 'compose.ask.short',
} as const

interface PollSectionProps {
  poll: PollDraft
  onPoll: (poll: PollDraft) => void
  /** People have voted, so only the question can be changed. */
  locked?: boolean
  note?: string
}

/** A question on which others can vote. */
export function PollSection({ poll, onPoll, locked = false, note }: PollSectionProps) {
  const t = useT()
  const digits = useDigits()
  const fields = useRef<HTMLDivElement>(null)
  /** The user's own options, while a preset has taken their place. */
  const own = useRef<readonly string[]>(['', ''])
  const { on, question, options } = poll
  const error = pollError(poll)
  const updatePoll = (changes: Partial<PollDraft>) => onPoll({ ...poll, ...changes })
  const findOptionField = (place: number) => fields.current?.querySelectorAll('input')[place]
  const isPreset = () => PRESETS.some((preset) => preset.options.map((key) => t(key)).join() === filledOptions(poll).join())

  function choosePreset(preset: readonly TextKey[]): void {
    if (!isPreset()) own.current = options
    updatePoll({ options: preset.length ? preset.map((key) => t(key)) : own.current })
    findOptionField(preset.length ? 0 : 1)?.focus()
  }

  function focusNextOption(event: KeyboardEvent<HTMLInputElement>, place: number): void {
    if (!isEnter(event)) return
    event.preventDefault()
    const next = findOptionField(place + 1)
    if (next) next.focus()
    else event.currentTarget.blur()
  }

  return (
    <div>
      <ListRow
        icon={<ChartNoAxesColumn size={19} />}
        title={t('compose.ask')}
        hint={t('compose.ask.sub')}
        checked={on}
        // A poll with votes can't be removed.
        disabled={locked}
        onChange={(checked) => updatePoll({ on: checked })}
      />
      {on && (
        <div ref={fields} className="flex flex-col gap-2 px-3 pb-3">
          {!locked && (
            <div className="flex flex-wrap gap-2 pb-1">
              {PRESETS.map((preset) => (
                <Chip key={preset.label} onClick={() => choosePreset(preset.options)}>
                  {t(preset.label)}
                </Chip>
              ))}
            </div>
          )}
          <Input
            {...langAndDir(question)}
            value={question}
            maxLength={QUESTION_MAX}
            aria-label={t('compose.ask.ph')}
            placeholder={t('compose.ask.ph')}
            enterKeyHint="next"
            className="font-bold"
            onChange={(event) => updatePoll({ question: event.target.value })}
            onKeyDown={(event) => focusNextOption(event, 0)}
          />
          {options.map((option, k) => (
            <Input
              // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the row
              key={k}
              {...langAndDir(option)}
              value={option}
              maxLength={OPTION_MAX}
              disabled={locked}
              icon={
                <span className="tiny grid size-6 place-items-center rounded-lg bg-brand-soft font-bold text-brand">{digits(k + 1)}</span>
              }
              aria-label={t('compose.ask.option', { n: digits(k + 1) })}
              placeholder={t('compose.ask.option', { n: digits(k + 1) })}
              enterKeyHint={k === options.length - 1 ? 'done' : 'next'}
              suffix={
                !locked &&
                options.length > POLL_MIN_OPTIONS &&
                (option || k < options.length - 1) && (
                  <IconButton label={t('compose.remove')} className="-me-2" onClick={() => updatePoll({ options: withoutOption(poll, k) })}>
                    <X size={16} />
                  </IconButton>
                )
              }
              onChange={(event) => updatePoll({ options: withOption(poll, k, event.target.value) })}
              onKeyDown={(event) => focusNextOption(event, k + 1)}
            />
          ))}
          {note && <p className="tiny text-ink-muted">{note}</p>}
          {error && (
            <p role="alert" className="small text-danger">
              {t(ERRORS[error])}
            </p>
          )}
        </div>
      )}
    </div>
  )
}
