import { useState } from 'react'
import { type AccountNotice, type Sanction, useAccountStore } from '#/core/access/accountStore'
import { useSanctionSheet } from '#/core/access/sanctionSheet'
import { ReportSheet } from '#/safety/reports/ReportSheet'
import { StaffShortcutCard } from '#/safety/staff/StaffShortcutCard'
import { normalizeShortcutCard } from '#/safety/staff/shortcut'
import { AccountStatusScreen } from '#/safety/standing/AccountStatusScreen'
import { NoticeSheet } from '#/safety/standing/NoticeSheet'
import { SanctionSheet } from '#/safety/standing/SanctionSheet'
import { Button } from '#/ui/kit/buttons/Button'
import { Example, Row } from './Example'

const DAY = 24 * 60 * 60_000
const now = Date.now()

const sanctions: Sanction[] = [
  { id: 1, scope: 'comment', reason: 'harass', startsAt: now - DAY, endsAt: now + 3 * DAY },
  {
    id: 2,
    scope: 'media',
    reason: 'nudity',
    reasonText: { fa: 'عکسی که دیروز فرستادید با قوانین نمی‌خواند.', en: 'The photo you sent yesterday doesn’t fit the rules.' },
    startsAt: now - 9 * DAY,
    endsAt: now - 2 * DAY,
    appeal: { id: 4, sanctionId: 2, body: '', createdAt: now, status: 'upheld' },
  },
]
const notices: AccountNotice[] = [
  {
    id: 5,
    kind: 'warning',
    title: { fa: 'کمی مهربان‌تر', en: 'A little kinder' },
    body: {
      fa: 'یکی از نظرهایتان کسی را آزرده است. لطفاً با دیگران همان‌طور حرف بزنید که دوست دارید با شما حرف بزنند.',
      en: 'One of your comments has hurt somebody. Please talk to others the way you’d like to be talked to.',
    },
    createdAt: now - DAY,
    ref: { kind: 'post', id: 7 },
  },
  {
    id: 6,
    kind: 'warning',
    title: { fa: 'عکس پروفایل', en: 'Profile photo' },
    body: { fa: 'این عکس از کس دیگری است.', en: 'This photo shows somebody else.' },
    createdAt: now - 5 * DAY,
    ackedAt: now - 5 * DAY,
    appeal: {
      id: 8,
      sanctionId: null,
      noticeId: 6,
      body: 'خودم هستم، ده سال پیش!',
      createdAt: now,
      status: 'upheld',
      reply: { fa: 'حق با شماست. ببخشید!', en: 'You’re right. Sorry!' },
    },
  },
]

const target = { name: 'Reza', username: 'reza_moradi', avatar: '/people/m01.webp', banned: false }
const commands = [
  { mode: 'act', action: 'mute', hours: 24, target, ref: { id: 1, text: 'سلام', state: 'live' } },
  { mode: 'act', action: 'who', readonly: true, target, file: { posts: 12, reports_open: 3, limits: [{ scope: 'message' }] } },
  {
    mode: 'pick',
    action: 'drop',
    target,
    items: [
      { id: 1, text: 'دریا در شب', thumb: '/people/m02.webp', state: 'live' },
      { id: 2, state: 'gone' },
    ],
  },
  {
    mode: 'list',
    items: [
      { code: 'QuietDay', action: 'mute', hours: 24 },
      { code: 'WhoIsThis', action: 'who' },
    ],
  },
].map(normalizeShortcutCard)

const noop = () => {}

/** ?only=safety&open=report opens a sheet at once. */
export default function Safety() {
  const [open, setOpen] = useState(() => new URLSearchParams(location.search).get('open'))
  function openSheet(name: string): void {
    setOpen(name)
    useAccountStore.setState({ sanctions, notices: name === 'notice' ? notices : notices.map((notice) => ({ ...notice, ackedAt: now })) })
    if (name === 'sanction') useSanctionSheet.getState().open('comment', sanctions[0]!)
  }
  useState(() => openSheet(open ?? ''))
  return (
    <>
      <Example title="Safety" note="?only=safety&open=report shows one at once">
        <Row>
          {['report', 'sanction', 'notice'].map((name) => (
            <Button key={name} onClick={() => openSheet(name)}>
              {name}
            </Button>
          ))}
        </Row>
        <ReportSheet
          target={open === 'report' ? { key: 'u0', name: 'Niloufar', kind: 'person' } : null}
          onClose={() => setOpen(null)}
          onBlock={noop}
          onLess={noop}
        />
        <SanctionSheet />
        <NoticeSheet />
      </Example>
      <Example title="AccountStatusScreen">
        <div className="relative h-180 overflow-hidden rounded-card border border-line">
          <AccountStatusScreen />
        </div>
      </Example>
      <Example title="StaffShortcutCard">
        <div className="grid gap-8 sm:grid-cols-2">
          {commands.map((card) => (
            <StaffShortcutCard
              key={card.mode + card.action}
              card={card}
              busy={false}
              done={false}
              error={null}
              onRun={noop}
              onPick={noop}
              onDismiss={noop}
            />
          ))}
        </div>
      </Example>
    </>
  )
}
