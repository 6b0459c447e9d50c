import { ChevronDown, ClipboardPaste, Ticket, X } from 'lucide-react'
import { canReadClipboard, readClipboard } from '#/core/device/clipboard'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { parseInvite, parseInviteLink } from '#/core/links/inviteText'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { isEnter } from '#/ui/kit/fields/isEnter'
import { saveInvite, useSignInFlow } from './signInFlow'

const setInviteText = (text: string, bad = false) => useSignInFlow.setState({ invite: { open: true, text, bad } })

const setFieldOpen = (open: boolean) => useSignInFlow.setState({ invite: { open, text: '', bad: false } })

async function pasteCode(): Promise<void> {
  const text = await readClipboard()
  if (!text) return
  const code = parseInvite(text)
  if (!code) return setInviteText(useSignInFlow.getState().invite.text, true)
  setInviteText(code)
  haptic('select')
}

/** `onHide` is called when the user closes the field without a code. */
export function InviteCodeField({ onHide }: { onHide: () => void }) {
  const t = useT()
  const { open, text, bad } = useSignInFlow((flow) => flow.invite)
  function hideField() {
    setFieldOpen(false)
    onHide()
  }
  if (!open)
    return (
      <PlainButton
        className="hit small flex h-8 items-center gap-1.5 self-start text-ink-muted"
        feel="select"
        onClick={() => setFieldOpen(true)}
      >
        <Ticket aria-hidden="true" size={16} className="text-brand" />
        {t('auth.invite.have')}
        <ChevronDown aria-hidden="true" size={14} />
      </PlainButton>
    )
  return (
    <div className="flex flex-col gap-1.5 pb-1">
      <div className="flex items-center justify-between">
        <span className="small text-ink-muted">{t('auth.invite.label')}</span>
        <IconButton label={t('auth.invite.hide')} onClick={hideField}>
          <X aria-hidden="true" size={16} />
        </IconButton>
      </div>
      <div className="flex gap-2">
        <input
          // biome-ignore lint/a11y/noAutofocus: the user has just opened the field
          autoFocus
          dir="ltr"
          aria-label={t('auth.invite.label')}
          aria-invalid={bad}
          placeholder={t('auth.invite.placeholder')}
          autoCapitalize="characters"
          autoComplete="off"
          autoCorrect="off"
          spellCheck={false}
          value={text}
          className={cn(
            'h-11 min-w-0 flex-1 rounded-field border-[1.5px] bg-fill px-3 text-center uppercase tracking-[0.2em] outline-none placeholder:normal-case placeholder:text-ink-faint focus:border-brand',
            bad ? 'border-danger' : 'border-line',
          )}
          onChange={({ target }) => setInviteText(parseInviteLink(target.value) ?? target.value)}
          onKeyDown={(event) => isEnter(event) && saveInvite()}
        />
        {canReadClipboard() && (
          <Button aria-label={t('auth.invite.paste')} title={t('auth.invite.paste')} className="px-3" onClick={pasteCode}>
            <ClipboardPaste aria-hidden="true" size={18} />
          </Button>
        )}
        <Button variant="tonal" onClick={saveInvite}>
          {t('auth.invite.save')}
        </Button>
      </div>
      <p role={bad ? 'alert' : undefined} className={cn('tiny', bad ? 'text-danger' : 'text-ink-muted')}>
        {t(bad ? 'auth.invite.bad' : 'auth.invite.hint')}
      </p>
    </div>
  )
}
