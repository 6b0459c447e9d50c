/*
 * Takes the details of a game, checks them with `toPublishWish` on each render, and sends the
 * resulting wish. The mode goes from `edit` to `sending`, then to `sent` on success or back to
 * `edit` with an error. Below the form, a list joins the requests from the server with those sent
 * from this sheet. What the user typed is kept as a form draft until a request succeeds, while the
 * maker and kind outlast it.
 */
import { Check, Clock, Rocket, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { useLoad } from '#/core/net/reading/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { Input } from '#/ui/kit/fields/Input'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import {
  fetchPublishRequests,
  MIN_ABOUT_LENGTH,
  PUBLISH_KINDS,
  type PublishKind,
  type PublishRequest,
  publishError,
  sendPublishRequest,
  toPublishWish,
} from './publishRequests'

const FORM = 'publish'
/**
 * `maker` and `kind` are optional because an empty draft has neither. The defaults below fill them
 * in.
 */
type Written = Record<'title' | 'url' | 'about', string> & { maker?: string; kind?: PublishKind }
const NOTHING: Written = { title: '', url: '', about: '' }

/**
 * The order matters: `Steps` numbers the texts by their position.
 */
const STEPS = ['games.publish.step.1', 'games.publish.step.2', 'games.publish.step.3'] as const

/**
 * The keys are the states of a request, so a new state needs an entry here before the list can
 * show it.
 */
const MARKS = {
  accepted: { tone: 'live', Icon: Check },
  rejected: { tone: 'danger', Icon: X },
  pending: { tone: 'warning', Icon: Clock },
} as const

/** Lets a user offer a game that they have made to Kivora, and shows the state of their requests. */
export function PublishRequestSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const signedIn = useHasSession()
  const [typed, setTyped] = useFormDraft<Written>(FORM, NOTHING)
  /** Stays for the next request. */
  const [defaults, setDefaults] = useState({ maker: typed.maker ?? '', kind: typed.kind ?? 'duel' })
  const fields = { ...typed, ...defaults }
  // Writes the maker and kind into the draft with every change. Typing only a title of "Chess"
  // therefore stores that title and both defaults, and a later visit can start from them.
  function updateDraft(to: Partial<Written>): void {
    const { maker, kind } = { ...defaults, ...to }
    setDefaults({ maker, kind })
    setTyped({ maker, kind, ...to })
  }
  const [mode, setMode] = useState<'edit' | 'sending' | 'sent'>('edit')
  const [error, setError] = useState<TextKey | null>(null)
  const [requests, setRequests] = useState<PublishRequest[]>([])
  // Without a `wish`, the fields don't make a request yet and the button stays disabled.
  // `isLinkWrong` is separate, so that the link field can show its own error.
  const { wish, isLinkWrong } = toPublishWish(fields)

  useEffect(() => {
    // Resets on opening, not on closing, so the thanks stay in place until the sheet is opened
    // again. A request that is still being sent keeps its mode.
    if (!open) return
    setMode((now) => (now === 'sent' ? 'edit' : now))
    setError(null)
  }, [open])
  const loadRequests = async () => {
    const all = await fetchPublishRequests()
    // A request that was sent in the meantime may be missing in the list.
    setRequests((now) => [...now.filter(({ id }) => !all.some((other) => other.id === id)), ...all])
  }
  // While the sheet is closed, there is no loader to run.
  useLoad(open && loadRequests, [])

  async function sendRequest(): Promise<void> {
    if (!wish) return
    setMode('sending')
    setError(null)
    try {
      const request = await sendPublishRequest(wish)
      haptic('success')
      // Puts the new request first and removes an entry with the same id, which would otherwise
      // appear twice and repeat a React key.
      setRequests((now) => [request, ...now.filter(({ id }) => id !== request.id)])
      // Comes after the response, so a failed request leaves the draft as it was.
      dropFormDraft(FORM, typed)
      setMode('sent')
    } catch (error) {
      haptic('error')
      // This `error` is the caught one and hides the state of the same name. `publishError` turns
      // it into a text key, which the footer shows as an alert.
      setError(publishError(error))
      setMode('edit')
    }
  }

  return (
    <Sheet
      open={open}
      // While sending, the sheet stays open to show whether it worked.
      onClose={() => mode === 'sending' || onClose()}
      title={t('games.publish.sheet')}
      tall
      footer={
        mode === 'sent' ? (
          <Button size="lg" block onClick={onClose}>
            {t('common.close')}
          </Button>
        ) : (
          <>
            <p role="alert" className="small mb-2 text-balance text-center text-danger empty:hidden">
              {error && t(error)}
            </p>
            <Button variant="primary" size="lg" block disabled={!wish || !signedIn} loading={mode === 'sending'} onClick={sendRequest}>
              {t('games.publish.send')}
            </Button>
          </>
        )
      }
    >
      <div className="flex flex-col gap-5">
        {mode === 'sent' ? (
          <div className="flex flex-col items-center py-4 text-center">
            <IconTile tone="gold" className="size-20 rounded-full">
              <Rocket size={38} />
            </IconTile>
            <h3 className="h1 mt-4">{t('games.publish.sent')}</h3>
            <p className="mt-1 max-w-80 text-balance text-ink-muted">{t('games.publish.sent.sub')}</p>
          </div>
        ) : (
          <>
            <p className="text-ink-muted">{t(signedIn ? 'games.publish.intro' : 'failure.account')}</p>
            <Steps />
            <Input
              label={t('games.publish.f.title')}
              value={fields.title}
              maxLength={60}
              onChange={({ target }) => updateDraft({ title: target.value })}
            />
            <Input
              label={t('games.publish.f.maker')}
              value={fields.maker}
              maxLength={60}
              onChange={({ target }) => updateDraft({ maker: target.value })}
            />
            <fieldset className="flex flex-wrap gap-2">
              <legend className="small pb-1.5 text-ink-muted">{t('games.publish.f.kind')}</legend>
              {PUBLISH_KINDS.map((kind) => (
                <Chip key={kind} active={kind === fields.kind} onClick={() => updateDraft({ kind: kind })}>
                  {t(`games.publish.kind.${kind}`)}
                </Chip>
              ))}
            </fieldset>
            <Input
              ltr
              inputMode="url"
              label={t('games.publish.f.url')}
              placeholder="https://"
              value={fields.url}
              maxLength={300}
              error={isLinkWrong ? t('games.publish.link') : undefined}
              onChange={({ target }) => updateDraft({ url: target.value })}
            />
            <TextArea
              label={t('games.publish.f.about')}
              placeholder={t('games.publish.f.about.hint')}
              rows={4}
              value={fields.about}
              minLength={MIN_ABOUT_LENGTH}
              maxLength={1000}
              onChange={({ target }) => updateDraft({ about: target.value })}
            />
            <p className="tiny text-ink-muted">{t('games.publish.fine')}</p>
          </>
        )}
        {requests.length > 0 && (
          <ListGroup title={t('games.publish.mine')}>
            {requests.map(({ id, title, state, reason }) => {
              const { tone, Icon } = MARKS[state]
              return (
                <ListRow
                  key={id}
                  wrap
                  lead={
                    <IconTile tone={tone} className="rounded-full">
                      <Icon size={19} strokeWidth={2.4} />
                    </IconTile>
                  }
                  title={title}
                  hint={[t(`games.publish.state.${state}`), reason].filter(Boolean).join(' · ')}
                />
              )
            })}
          </ListGroup>
        )}
      </div>
    </Sheet>
  )
}

/** The steps that follow a request. */
function Steps() {
  // `k` starts at 0, so the three steps are shown as 1 to 3.
  const t = useT()
  const num = useNum()
  return (
    <ol className="grid grid-cols-3 gap-2">
      {STEPS.map((step, k) => (
        <li key={step} className="tiny flex flex-col items-center gap-1.5 rounded-field bg-fill px-2 py-3 text-center font-medium">
          <span className="small grid size-7 place-items-center rounded-full bg-brand font-bold text-on-brand">{num(k + 1)}</span>
          {t(step)}
        </li>
      ))}
    </ol>
  )
}
