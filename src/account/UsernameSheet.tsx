import { Check } from 'lucide-react'
import { useEffect, useState } from 'react'
import {
  buyHandle,
  changeUsername,
  checkUsername,
  type HandlePage,
  type HandleQuote,
  listHandles,
  quoteHandle,
} from '#/account/usernameApi'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { useLoad } from '#/core/net/reading/useLoad'
import { FAILURE_TEXTS, type Failure, isFailure, isTemporary } from '#/core/net/request/failure'
import { refreshAccount } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import { normalizeUsername } from '#/core/signIn/typedIdentity'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { Input } from '#/ui/kit/fields/Input'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { Sheet } from '#/ui/kit/sheets/Sheet'

const ASK_AFTER_MS = 400

const REASONS: Record<string, TextKey> = {
  held: 'username.err.reserved',
  invalid: 'username.err.reserved',
  shape: 'username.err.shape',
  words: 'username.err.words',
  cooldown: 'username.err.cooldown',
}

const FAULTS = { ...FAILURE_TEXTS, unsure: 'username.err.unsure' } as const

/** The server's answer about one name, and why the last request about it has failed. */
interface Answer {
  name: string
  quote?: HandleQuote
  why?: Failure | 'unsure'
}

export function UsernameSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const [saving, setSaving] = useState(false)
  const { data: page } = useLoad(open && listHandles, [])
  return (
    // While saving, only the response closes the sheet.
    <Sheet open={open} onClose={() => saving || onClose()} title={t('username.title')}>
      <Form shelf={page?.data ?? []} saving={saving} onSaving={setSaving} onSaved={onClose} />
    </Sheet>
  )
}

/** Asks the server about a name after a pause in typing. */
function useNameCheck(name: string | null): [answer: Answer | null, set: (answer: Answer) => void] {
  const [answer, setAnswer] = useState<Answer | null>(null)
  useEffect(() => {
    if (!name) return
    let current = true
    const fetchQuote = async () => {
      const quote = current && (await quoteHandle(name))
      if (!current || !quote) return
      if (!('why' in quote)) return setAnswer(quote.handle === name ? { name, quote } : { name, why: 'server' })
      setAnswer({ name, why: quote.why })
      return isTemporary(quote.why) ? false : undefined
    }
    const timer = setTimeout(retryUntilSuccess, ASK_AFTER_MS, fetchQuote)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [name])
  return [answer && answer.name === name ? answer : null, setAnswer]
}

interface FormProps {
  shelf: HandlePage['data']
  saving: boolean
  onSaving: (saving: boolean) => void
  onSaved: () => void
}

function Form({ shelf, saving, onSaving, onSaved }: FormProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const username = useSessionStore((session) => session.username) ?? ''
  const [text, setText] = useState(username)

  const name = normalizeUsername(text)
  const isNew = name !== username
  const error = isNew ? checkUsername(name) : null
  const candidate = isNew && !error ? name : null
  const [answer, setAnswer] = useNameCheck(candidate)
  const checking = candidate !== null && !answer
  const quote = answer?.quote
  const price = quote?.available ? quote.price : 0

  const fault: TextKey | null = error
    ? `username.err.${error}`
    : answer?.why
      ? FAULTS[answer.why]
      : quote && !quote.available
        ? (REASONS[quote.reason ?? ''] ?? 'username.err.taken')
        : null
  const tier = quote?.tier ? pick(quote.tier) : t('username.tier.special')
  const status = fault ? t(fault) : price ? t('username.priced', { tier }) : t(quote ? 'username.free' : 'username.rule')

  async function buyOrChange(): Promise<void> {
    if (!quote?.available || saving) return
    onSaving(true)
    const result = price ? await buyHandle(name, price) : await changeUsername(name)
    onSaving(false)
    if (result.ok) {
      useSessionStore.getState().setUsername(name)
      haptic('success')
      return onSaved()
    }
    haptic('warning')
    const { why } = result
    if (why === 'short' || why === 'left') return
    // If it was paid for, the account has the new name. Otherwise the user's own name would count as taken.
    if (why === 'unsure') void retryUntilSuccess(refreshAccount)
    // Such an error says nothing about the name, so the user can try again.
    if (why === 'unsure' || isFailure(why)) return setAnswer({ name, quote, why })
    setAnswer({ name, quote: { handle: name, available: false, price: 0, tier: null, reason: why } })
  }

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        event.preventDefault()
        // This key also closes the keyboard, so it buys nothing.
        if (!price) void buyOrChange()
      }}
    >
      <div className="flex flex-col gap-1.5">
        <Input
          ltr
          icon="@"
          aria-label={t('username.title')}
          autoCorrect="off"
          value={text}
          // The response is about this name.
          readOnly={saving}
          invalid={fault !== null}
          suffix={
            checking ? (
              <Spinner size={16} />
            ) : price ? (
              <Price gems={price} />
            ) : (
              quote?.available && <Check aria-hidden="true" size={18} className="text-success" />
            )
          }
          onChange={(event) => setText(event.target.value.replace(/\s/g, ''))}
        />
        <p role="status" className={cn('small px-1', fault ? 'text-danger' : quote && !price ? 'text-brand' : 'text-ink-muted')}>
          {status}
        </p>
      </div>
      <Button variant="primary" size="lg" block disabled={!quote?.available} loading={saving} onClick={buyOrChange}>
        {price ? t('username.buy', { n: num(price) }) : t('username.save')}
      </Button>
      {shelf.length > 0 && (
        <section>
          <h3 className="h3">{t('username.shelf')}</h3>
          <p className="small text-ink-muted">{t('username.shelf.sub')}</p>
          <Scroller axis="x" className="-mx-5 mt-2 px-5">
            <div className="flex w-max gap-2 py-1">
              {shelf.map(({ handle, price: gems }) => (
                <PlainButton
                  key={handle}
                  disabled={saving}
                  className="hit flex min-h-10 items-center gap-2 rounded-full border border-line bg-fill px-3.5"
                  feel="select"
                  onClick={() => setText(handle)}
                >
                  <bdi dir="ltr" className="font-medium">
                    @{handle}
                  </bdi>
                  <Price gems={gems} />
                </PlainButton>
              ))}
            </div>
          </Scroller>
        </section>
      )}
      <p className="small rounded-field bg-surface-2 px-4 py-3 text-ink-muted">{t('username.warning')}</p>
    </form>
  )
}

function Price({ gems }: { gems: number }) {
  return (
    <span className="small flex items-center gap-1 font-bold text-diamond tabular-nums">
      <CurrencySum currency="gem" value={gems} size={18} />
    </span>
  )
}
