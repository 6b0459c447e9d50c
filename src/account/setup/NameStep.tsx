import { Check } from 'lucide-react'
import { type Ref, useEffect, useId, useRef } from 'react'
import { useLocation } from 'react-router'
import { isReservedName } from '#/account/blockedTexts'
import { dropBlockedTexts, profileValues } from '#/account/profileValues'
import { useNum, useT } from '#/core/i18n/hooks'
import { useWordsCheck } from '#/core/rules/useWordsCheck'
import { motion } from '#/ui/kit/animation/motion'
import { T } from '#/ui/kit/animation/transitions'
import { BlockedWordsNote } from '#/ui/kit/fields/BlockedWordsNote'
import { cutTyped } from '#/ui/kit/fields/cutTyped'
import { Input } from '#/ui/kit/fields/Input'
import { isEnter } from '#/ui/kit/fields/isEnter'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { isTooShort, MIN_NAME_LENGTH } from '../profileFields'
import { useProfileStore } from '../profileStore'
import { BioCounterRing } from './BioCounterRing'
import { FieldError } from './FieldError'
import { StepHeader } from './StepHeader'
import { SETUP_BIO_MAX, SETUP_NAME_MAX } from './setupSteps'
import { useRestriction } from './useRestriction'
import { VisibilityNote } from './VisibilityNote'

/** Shows the ring when this many characters are left. */
const RING_FROM = 40
/** After the step's transition. */
const FOCUS_AFTER_MS = 60

export function NameStep() {
  const t = useT()
  const focusBio = new URLSearchParams(useLocation().search).get('focus') === 'bio'
  const nameField = useRef<HTMLInputElement>(null)
  const bioField = useRef<HTMLTextAreaElement>(null)
  useEffect(() => {
    const timer = setTimeout(() => (focusBio ? bioField : nameField).current?.focus(), FOCUS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [focusBio])
  // When the user leaves the step, texts that can't be sent are dropped.
  useEffect(() => {
    const before = useProfileStore.getState()
    return () => dropBlockedTexts(before)
  }, [])

  return (
    <>
      <StepHeader title={t('setup.name.title')} sub={t('setup.name.sub')} />
      <div className="flex flex-col gap-5">
        <NameField ref={nameField} onNext={() => bioField.current?.focus()} />
        <BioField ref={bioField} />
        <VisibilityNote kind="public">{t('setup.name.visibility')}</VisibilityNote>
      </div>
    </>
  )
}

function NameField({ ref, onNext }: { ref: Ref<HTMLInputElement>; onNext: () => void }) {
  const t = useT()
  const num = useNum()
  const name = useProfileStore((profile) => profile.name)
  const setName = useProfileStore((profile) => profile.setName)
  const refused = profileValues.useRefused().includes('name') || isReservedName(name)
  const { blocked } = useWordsCheck(name, 'name')
  const restriction = useRestriction('name')
  const short = isTooShort(name)
  const good = !short && !blocked && !refused
  return (
    <Input
      ref={ref}
      label={t('setup.name.label')}
      value={name}
      maxLength={SETUP_NAME_MAX}
      placeholder={t('setup.name.placeholder')}
      autoComplete="nickname"
      enterKeyHint="next"
      readOnly={!!restriction}
      hint={restriction ?? (short && name.trim() ? t('common.atLeast', { n: num(MIN_NAME_LENGTH) }) : undefined)}
      error={blocked ? t('words.blocked.name') : refused ? t('profile.rejected.name') : undefined}
      suffix={
        good && (
          <motion.span
            initial={{ scale: 0.6, opacity: 0 }}
            animate={{ scale: 1, opacity: 1 }}
            transition={T.spring}
            className="grid size-5.5 place-items-center rounded-full bg-success text-surface"
          >
            <Check size={14} strokeWidth={3} aria-hidden="true" />
          </motion.span>
        )
      }
      onChange={(event) => setName(event.target.value)}
      onKeyDown={(event) => isEnter(event) && onNext()}
    />
  )
}

function BioField({ ref }: { ref: Ref<HTMLTextAreaElement> }) {
  const t = useT()
  const num = useNum()
  const id = useId()
  const bio = useProfileStore((profile) => profile.bio)
  const setBio = useProfileStore((profile) => profile.setBio)
  const refused = profileValues.useRefused().includes('bio')
  const restriction = useRestriction('bio')
  const check = useWordsCheck(bio, 'bio')
  const left = Math.max(0, SETUP_BIO_MAX - bio.length)
  return (
    <div className="flex flex-col gap-1.5">
      <span className="small flex min-h-5 items-center justify-between text-ink-muted">
        <label htmlFor={id}>{t('setup.bio.label')}</label>
        {left <= RING_FROM && <BioCounterRing value={bio.length} max={SETUP_BIO_MAX} label={t('setup.bio.left', { n: num(left) })} />}
      </span>
      <TextArea
        ref={ref}
        id={id}
        value={bio}
        rows={2}
        placeholder={t('setup.bio.placeholder')}
        readOnly={!!restriction}
        hint={restriction ?? t('setup.bio.hint')}
        invalid={check.blocked || refused}
        // A longer text from the edit screen stays until the user shortens it.
        onChange={({ target }) => setBio(cutTyped(target, Math.max(SETUP_BIO_MAX, bio.length)).text)}
      />
      {refused && <FieldError>{t('profile.rejected.bio')}</FieldError>}
      <BlockedWordsNote check={check} />
    </div>
  )
}
