import { Check } from 'lucide-react'
import { type ReactNode, type Ref, useState } from 'react'
import { useSecondsUntil } from '#/core/clock/useNow'
import { useDigits, useNum, usePick, useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { CopyButton } from '#/ui/kit/buttons/CopyButton'
import { Input } from '#/ui/kit/fields/Input'
import { OtpInput } from '#/ui/kit/fields/OtpInput'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { RewardChips } from '../RewardChips'
import { InboxMissionAnimation } from './InboxMissionAnimation'
import { isLinkedMission } from './missionLinks'
import type { Mission } from './missions'
import type { MailedRecord } from './parseMissions'

const CODE_LENGTH = 5

interface StepsProps {
  mission: Mission
  offline: boolean
  /** The user's code for use elsewhere, once it was issued. */
  code?: string
  mailed?: MailedRecord
  mailBusy: boolean
  mailError: string | null
  busy: boolean
  error: string | null
  onOpenLink: (mission: Mission) => void
  onSubmit: (mission: Mission, value: string) => void
  onCheck: (mission: Mission) => void
  onMail: (mission: Mission) => void
}

interface MissionSheetProps extends Omit<StepsProps, 'mission'> {
  mission: Mission | null
  open: boolean
  /** The element from which the rewards fly. */
  box: Ref<HTMLDivElement>
  onClose: () => void
}

/** The steps of a mission that the app can't check by itself: a link to where it is done, and the proof. */
export function MissionSheet({ mission, open, box, onClose, ...steps }: MissionSheetProps) {
  const t = useT()
  const pick = usePick()
  return (
    <Sheet open={open} onClose={onClose} title={mission ? pick(mission.title) : undefined}>
      {mission && (
        <div ref={box} className="flex flex-col gap-5 pb-1">
          <p className="flex items-center justify-between gap-3 rounded-field bg-gold-soft px-4 py-3">
            <span className="font-bold text-gold">{t('missions.sheet.reward')}</span>
            <RewardChips rewards={mission.reward} max={3} size={22} strong />
          </p>
          <MissionSteps key={mission.id} mission={mission} {...steps} />
          {steps.offline && <p className="small text-center text-warning">{t('missions.offline')}</p>}
        </div>
      )}
    </Sheet>
  )
}

function MissionSteps(props: StepsProps) {
  const { verification } = props.mission
  if (verification === 'inbox') return <InboxSteps {...props} />
  if (verification === 'member') return <MemberSteps {...props} />
  if (isLinkedMission(props.mission)) return <LinkedSteps {...props} />
  return verification === 'issued' ? <IssuedSteps {...props} /> : <EntrySteps {...props} />
}

function MissionStep({ n, title, children }: { n: number; title: string; children?: ReactNode }) {
  const num = useNum()
  return (
    <section>
      <h3 className="h3 flex items-center gap-2.5">
        <span className="small grid size-7 shrink-0 place-items-center rounded-full bg-brand-soft font-bold text-brand">{num(n)}</span>
        {title}
      </h3>
      <div className="mt-3 flex flex-col gap-3 empty:hidden">{children}</div>
    </section>
  )
}

const Note = ({ children }: { children: ReactNode }) => <p className="small text-ink-muted">{children}</p>
const Fault = ({ children }: { children: string | null }) =>
  children && (
    <p role="alert" className="small text-center text-danger">
      {children}
    </p>
  )

function ActionButton({ mission, onOpenLink }: Pick<StepsProps, 'mission' | 'onOpenLink'>) {
  const pick = usePick()
  return (
    mission.action && (
      <Button block onClick={() => onOpenLink(mission)}>
        {pick(mission.action.label)}
      </Button>
    )
  )
}

function InboxSteps({ mission, mailed, mailBusy, mailError, offline, busy, error, onMail, onSubmit }: StepsProps) {
  const t = useT()
  const num = useNum()
  const [code, setCode] = useState('')
  const seconds = useSecondsUntil(mailed?.resendAt)
  return (
    <>
      <MissionStep n={1} title={t('missions.inbox.step1')}>
        {mailed ? (
          <div className="flex flex-wrap items-center justify-between gap-2">
            <span className="flex min-w-0 items-center gap-2 text-success">
              <Check size={18} className="shrink-0" aria-hidden="true" />
              <bdi dir="ltr" className="truncate">
                {mailed.to}
              </bdi>
            </span>
            <Button
              variant="ghost"
              size="sm"
              className={seconds > 0 ? 'text-ink-faint disabled:opacity-100' : undefined}
              disabled={seconds > 0 || mailBusy || offline}
              onClick={() => onMail(mission)}
            >
              {seconds > 0 ? t('missions.inbox.resendIn', { n: num(seconds) }) : t('missions.inbox.resend')}
            </Button>
          </div>
        ) : (
          <Button variant="primary" block loading={mailBusy} disabled={offline} onClick={() => onMail(mission)}>
            {t('missions.inbox.send')}
          </Button>
        )}
        <Fault>{mailError}</Fault>
      </MissionStep>
      <MissionStep n={2} title={t('missions.inbox.step2')}>
        <InboxMissionAnimation />
        <Note>{t('missions.inbox.step2.note')}</Note>
      </MissionStep>
      <MissionStep n={3} title={t('missions.inbox.step3')}>
        <OtpInput value={code} onChange={setCode} disabled={offline || !mailed} error={!!error} label={t('missions.inbox.step3')} />
        <Fault>{error}</Fault>
        <Button
          variant="primary"
          size="lg"
          block
          loading={busy}
          disabled={offline || !mailed || code.length < CODE_LENGTH}
          onClick={() => onSubmit(mission, code)}
        >
          {t('missions.send')}
        </Button>
      </MissionStep>
    </>
  )
}

function MemberSteps({ mission, offline, busy, error, onOpenLink, onCheck }: StepsProps) {
  const t = useT()
  const pick = usePick()
  return (
    <>
      <MissionStep n={1} title={t('missions.member.step1')}>
        <ActionButton mission={mission} onOpenLink={onOpenLink} />
      </MissionStep>
      <MissionStep n={2} title={t('missions.member.step2')}>
        {mission.note && <Note>{pick(mission.note)}</Note>}
        <Fault>{error}</Fault>
        <Button variant="primary" size="lg" block loading={busy} disabled={offline} onClick={() => onCheck(mission)}>
          {t('missions.member.check')}
        </Button>
        <Note>{t('missions.member.hint')}</Note>
      </MissionStep>
    </>
  )
}

function LinkedSteps({ mission, offline, code, error, onOpenLink }: StepsProps) {
  const t = useT()
  const pick = usePick()
  return (
    <>
      <MissionStep n={1} title={t('missions.linked.step1')}>
        <Fault>{error}</Fault>
        <Button variant="primary" size="lg" block disabled={offline || !code} onClick={() => onOpenLink(mission)}>
          {mission.action && pick(mission.action.label)}
        </Button>
      </MissionStep>
      <MissionStep n={2} title={mission.note ? pick(mission.note) : t('missions.linked.step2')} />
    </>
  )
}

function IssuedSteps({ mission, code, offline, busy, error, onOpenLink, onSubmit }: StepsProps) {
  const t = useT()
  const pick = usePick()
  const digits = useDigits()
  return (
    <>
      <MissionStep n={1} title={t('missions.issued.step1')}>
        {code ? (
          <div className="flex items-center justify-center gap-3">
            <span dir="ltr" className="font-bold text-[34px] tabular-nums leading-12 tracking-[0.2em]">
              {/^\d+$/.test(code) ? Array.from(code, (digit) => digits(Number(digit))).join('') : code}
            </span>
            <CopyButton bare variant="ghost" className="w-11 rounded-full bg-fill px-0" label={t('missions.issued.copy')} text={code} />
          </div>
        ) : (
          <Skeleton className="mx-auto h-12 w-48 rounded-field" />
        )}
      </MissionStep>
      <MissionStep n={2} title={t('missions.issued.step2')}>
        {mission.note && <Note>{pick(mission.note)}</Note>}
        <ActionButton mission={mission} onOpenLink={onOpenLink} />
        <Fault>{error}</Fault>
        <Button variant="primary" size="lg" block disabled={offline || busy || !code} onClick={() => onSubmit(mission, code!)}>
          {t('missions.issued.used')}
        </Button>
      </MissionStep>
    </>
  )
}

function EntrySteps({ mission, offline, busy, error, onOpenLink, onSubmit }: StepsProps) {
  const t = useT()
  const pick = usePick()
  const [value, setValue] = useState('')
  const { input, inputLabel, note } = mission
  const isCode = input === 'code'
  const label = inputLabel ? pick(inputLabel) : t(isCode ? 'missions.code.label' : 'missions.text.label')
  const isReady = isCode ? value.length === CODE_LENGTH : value.trim() !== ''
  return (
    <>
      <MissionStep n={1} title={t('missions.step.go')}>
        <ActionButton mission={mission} onOpenLink={onOpenLink} />
      </MissionStep>
      <MissionStep n={2} title={label}>
        {note && <Note>{pick(note)}</Note>}
        {isCode ? (
          <OtpInput value={value} onChange={setValue} disabled={offline} error={!!error} label={t('missions.code.label')} />
        ) : (
          <Input
            value={value}
            disabled={offline}
            invalid={!!error}
            aria-label={label}
            autoCapitalize="none"
            autoCorrect="off"
            spellCheck={false}
            onChange={(event) => setValue(event.target.value)}
          />
        )}
        <Fault>{error}</Fault>
        <Button variant="primary" size="lg" block loading={busy} disabled={offline || !isReady} onClick={() => onSubmit(mission, value)}>
          {t('missions.send')}
        </Button>
      </MissionStep>
    </>
  )
}
