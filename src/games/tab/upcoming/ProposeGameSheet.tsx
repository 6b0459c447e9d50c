/*
 * Collects a title and a description, sends them through the store's `propose`, and then swaps the
 * form for a result. The text lives in a stored form draft, while the view and the last failure
 * live in component state that is reset on each opening. The store's `busy` locks the form and
 * keeps the sheet open while the idea is being sent.
 */
import { Lightbulb } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { FAILURE_TEXTS, type Failure, isFailure } from '#/core/net/request/failure'
import { useHasSession } from '#/core/session/tokens'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { Button } from '#/ui/kit/buttons/Button'
import { Input } from '#/ui/kit/fields/Input'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { DEFAULT_META, useNextGamesStore } from './nextGamesStore'

const FORM = 'game-idea'
/**
 * The minimums are checked on trimmed text, the maximums by the fields on the raw text. A title of
 * " a " has three characters but counts as one, so it can't be sent.
 */
const TITLE = { least: 2, most: 60 }
const BODY = { least: 10, most: 600 }

/**
 * `open` repeats the last seen prop, so that a render can notice a change. `limit` is a view and
 * not a `trouble`, because trying again wouldn't help.
 */
interface Draft {
  open: boolean
  view: 'edit' | 'sent' | 'limit'
  trouble: Failure | null
}

/** Lets the user suggest a game. */
export function ProposeGameSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const { meta, busy, propose } = useNextGamesStore()
  const { canPropose } = meta ?? DEFAULT_META
  // A user who has reached the limit sees that at once, without a request. Until `meta` is known,
  // the default allows the form.
  const initialDraft = (): Draft => ({ open, view: canPropose ? 'edit' : 'limit', trouble: null })
  const [text, setText] = useFormDraft(FORM, { title: '', body: '' })
  const hasAccount = useHasSession()
  const [draft, setDraft] = useState(initialDraft)
  // Setting state while rendering makes React render again before anything is shown. The new state
  // holds the current `open`, which ends the loop. Closing changes nothing else, so the view stays
  // the same until the next opening.
  if (draft.open !== open) setDraft(open ? initialDraft : { ...draft, open })
  // Merges into the latest state, since `sendProposal` calls it after an `await`, when its own
  // `draft` may be outdated.
  const updateDraft = (to: Partial<Draft>) => setDraft((now) => ({ ...now, ...to }))

  const { view } = draft
  const [title, body] = [text.title.trim(), text.body.trim()]
  const sending = busy === 'propose'
  const complete = title.length >= TITLE.least && body.length >= BODY.least

  async function sendProposal(): Promise<void> {
    updateDraft({ trouble: null })
    const outcome = await propose(title, body)
    // Only success drops the stored text. After a failure or at the limit, the user's words are
    // kept.
    if (outcome === 'ok') dropFormDraft(FORM, text)
    haptic(outcome === 'ok' ? 'success' : outcome === 'limit' ? 'warning' : 'error')
    // A failure stays in the edit view, with its text under the description, so the user can send
    // again.
    updateDraft(isFailure(outcome) ? { trouble: outcome } : { view: outcome === 'ok' ? 'sent' : 'limit' })
  }

  return (
    <Sheet
      open={open}
      onClose={() => sending || onClose()}
      title={t('next.propose')}
      tall
      footer={
        view === 'edit' ? (
          <Button
            variant="primary"
            size="lg"
            block
            disabled={!complete || !hasAccount || busy !== null}
            loading={sending}
            onClick={sendProposal}
          >
            {t('next.propose.send')}
          </Button>
        ) : (
          <Button size="lg" block onClick={onClose}>
            {t('common.close')}
          </Button>
        )
      }
    >
      {view === 'edit' ? (
        <div className="flex flex-col gap-4">
          {!hasAccount && <p className="text-ink-muted">{t('failure.account')}</p>}
          <Input
            label={t('next.propose.title')}
            value={text.title}
            readOnly={sending}
            maxLength={TITLE.most}
            onChange={({ target }) => setText({ title: target.value })}
          />
          <TextArea
            label={t('next.propose.body')}
            rows={5}
            value={text.body}
            readOnly={sending}
            minLength={BODY.least}
            maxLength={BODY.most}
            error={draft.trouble ? t(FAILURE_TEXTS[draft.trouble]) : undefined}
            hint={t('next.propose.hint')}
            onChange={({ target }) => setText({ body: target.value })}
          />
        </div>
      ) : (
        <div className="flex flex-col items-center py-6 text-center">
          <IconTile tone="gold" className="size-20 rounded-full">
            <Lightbulb size={38} />
          </IconTile>
          <h3 className="h1 mt-4 max-w-80">{t(view === 'sent' ? 'next.propose.sent' : 'next.propose.limit')}</h3>
          {view === 'sent' && <p className="mt-1 max-w-80 text-balance text-ink-muted">{t('next.propose.hint')}</p>}
        </div>
      )}
    </Sheet>
  )
}
