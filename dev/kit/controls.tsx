import { ArrowRight, Bell, Crown, Flag, Heart, MapPin, Pencil, Search, Settings, Trash2, Users } from 'lucide-react'
import { useState } from 'react'
import { useNum, usePick } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { CopyButton } from '#/ui/kit/buttons/CopyButton'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { ShareRow } from '#/ui/kit/buttons/ShareRow'
import { Switch } from '#/ui/kit/buttons/Switch'
import { Card } from '#/ui/kit/Card'
import { Input } from '#/ui/kit/fields/Input'
import { OtpInput } from '#/ui/kit/fields/OtpInput'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { Progress } from '#/ui/kit/screens/Progress'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { Badge } from '#/ui/kit/text/Badge'
import { TONES, type Tone } from '#/ui/kit/tones'
import { Num } from '#/unused/kit/Num'
import { Example, Row } from './Example'

const VARIANTS = ['primary', 'gold', 'secondary', 'tonal', 'ghost', 'danger', 'ink'] as const

export default function Controls() {
  const pick = usePick()
  const num = useNum()
  const [chip, setChip] = useState('online')
  const [week, setWeek] = useState('week')
  const [side, setSide] = useState('got')
  const [on, setOn] = useState(true)
  const [code, setCode] = useState('123')
  const [done, setDone] = useState(64)

  const say = pick({ fa: 'پیام بده', en: 'Say hello' })
  return (
    <>
      <Example title="Button" note="variants; disabled below">
        {[false, true].map((disabled) => (
          <Row key={String(disabled)}>
            {VARIANTS.map((variant) => (
              <Button key={variant} variant={variant} disabled={disabled}>
                {say}
              </Button>
            ))}
          </Row>
        ))}
      </Example>
      <Example title="Button" note="sizes, icon, trailing, loading, long, block, tones">
        <Row>
          <Button size="sm" variant="tonal" icon={<Pencil size={15} />}>
            {pick({ fa: 'ویرایش', en: 'Edit' })}
          </Button>
          <Button variant="secondary" icon={<Bell size={18} />}>
            {pick({ fa: 'یادم بینداز', en: 'Remind me' })}
          </Button>
          <Button size="sm" variant="primary" loading>
            {say}
          </Button>
          <Button variant="tonal" loading>
            {say}
          </Button>
        </Row>
        <div className="flex gap-3">
          <Button variant="danger" className="flex-1">
            {pick({ fa: 'بله، برای همیشه پاک کن', en: 'Yes, delete it for good' })}
          </Button>
          <Button className="flex-1">{pick({ fa: 'نه، نگهش دار', en: 'No, keep it' })}</Button>
        </div>
        <Button size="lg" variant="primary" block trailing={<ArrowRight size={20} className="mirror" />}>
          {pick({ fa: 'ادامه', en: 'Continue' })}
        </Button>
        <Row>
          {(['love', 'success', 'danger', 'info', 'diamond'] as const).map((tone) => (
            <Button key={tone} variant="primary" tone={tone}>
              {tone}
            </Button>
          ))}
          {(['love', 'success', 'warning', 'info', 'diamond'] as const).map((tone) => (
            <Button key={tone} variant="tonal" tone={tone}>
              {tone}
            </Button>
          ))}
        </Row>
        <Button size="lg" variant="gold" block icon={<Crown size={20} />}>
          {pick({ fa: 'طلایی شو', en: 'Go gold' })}
        </Button>
      </Example>
      <Example title="CopyButton, ShareRow" note="with its word and without">
        <Row>
          <CopyButton text="482113" label={pick({ fa: 'کپی کد', en: 'Copy the code' })} />
          <CopyButton text="482113" label={pick({ fa: 'کپی کد', en: 'Copy the code' })} bare />
        </Row>
        <ShareRow title="Kivora" text={say} link="https://kivora.app/r/482113" />
      </Example>
      <Example title="IconButton" note="default, brand, danger, disabled">
        <Row>
          <IconButton label="Settings">
            <Settings size={20} />
          </IconButton>
          <IconButton label="Search" tone="brand">
            <Search size={20} />
          </IconButton>
          <IconButton label="Delete" tone="danger">
            <Trash2 size={20} />
          </IconButton>
          <IconButton label="Report" disabled>
            <Flag size={20} />
          </IconButton>
        </Row>
      </Example>
      <Example title="Chip" note="in any tone">
        <Row>
          {[
            { id: 'all', label: pick({ fa: 'همه', en: 'All' }) },
            { id: 'online', label: pick({ fa: 'آنلاین', en: 'Online' }), icon: <Users size={15} /> },
            { id: 'near', label: pick({ fa: 'نزدیک', en: 'Near' }), icon: <MapPin size={15} /> },
          ].map(({ id, label, icon }) => (
            <Chip key={id} active={id === chip} icon={icon} onClick={() => setChip(id)}>
              {label}
            </Chip>
          ))}
          <Chip active tone="love" icon={<Heart size={15} />}>
            {pick({ fa: 'پسندها', en: 'Likes' })}
          </Chip>
        </Row>
      </Example>
      <Example title="Segmented" note="plain; with icon, badge and tone">
        <Segmented
          value={week}
          onChange={setWeek}
          options={[
            { value: 'week', label: pick({ fa: 'هفته', en: 'Week' }) },
            { value: 'month', label: pick({ fa: 'ماه', en: 'Month' }) },
            { value: 'ever', label: pick({ fa: 'همیشه', en: 'All time' }) },
          ]}
        />
        <Segmented
          value={side}
          onChange={setSide}
          options={[
            {
              value: 'got',
              label: pick({ fa: 'رسیده', en: 'Received' }),
              icon: <Heart size={16} />,
              badge: num(12),
              tone: 'var(--kv-love)',
            },
            {
              value: 'sent',
              label: pick({ fa: 'فرستاده', en: 'Sent' }),
              icon: <Crown size={16} />,
              badge: num(3),
              tone: 'var(--kv-gold)',
            },
          ]}
        />
      </Example>
      <Example title="Switch" note="on, off, other tones, disabled">
        <Row>
          <Switch label="Brand" checked={on} onChange={setOn} />
          <Switch label="Not" checked={!on} onChange={() => setOn(!on)} />
          <Switch label="Live" checked={on} onChange={setOn} tone="var(--kv-live)" />
          <Switch label="Love" checked={on} onChange={setOn} tone="var(--kv-love)" />
          <Switch label="Disabled" checked disabled onChange={setOn} />
        </Row>
      </Example>
      <Example title="Input" note="hint, filled, error">
        <Input
          label={pick({ fa: 'نام', en: 'Name' })}
          placeholder={pick({ fa: 'مثلاً نیلوفر', en: 'Niloufar, for example' })}
          hint={pick({ fa: 'همان که دوستانتان صدا می‌زنند', en: 'The one your friends use' })}
        />
        <Input label={pick({ fa: 'شهر', en: 'City' })} defaultValue={pick({ fa: 'شیراز', en: 'Shiraz' })} />
        <Input
          label={pick({ fa: 'ایمیل', en: 'Email' })}
          dir="ltr"
          defaultValue="sara@"
          error={pick({ fa: 'این نشانی کامل نیست', en: 'This address is not complete' })}
        />
      </Example>
      <Example title="OtpInput" note="active, wrong">
        <OtpInput label="Code" value={code} onChange={setCode} />
        <OtpInput label="Wrong code" value="12345" error onChange={() => {}} />
      </Example>
      <Example title="Progress" note="brand, gold, live">
        <Progress value={done} aria-label="Brand" onClick={() => setDone((done + 17) % 101)} />
        <Progress value={3} max={5} tone="gold" aria-label="Gold" />
        <Progress value={150} tone="live" aria-label="Full" />
      </Example>
      <Example title="Card" note="plain, premium">
        <Card className="p-4">
          <p className="h3">{pick({ fa: 'رتبهٔ این هفته', en: 'This week' })}</p>
          <p className="small text-ink-muted">{pick({ fa: '۱۴ پله بالاتر از دیروز', en: '14 places up since yesterday' })}</p>
        </Card>
        <Card premium className="p-4">
          <p className="h3">{pick({ fa: 'یک هفته طلایی', en: 'A golden week' })}</p>
          <p className="small text-ink-muted">{pick({ fa: 'هر روز کارت بیشتر', en: 'More cards every day' })}</p>
        </Card>
      </Example>
      <Example title="Badge, Num">
        <Row>
          {(Object.keys(TONES) as Tone[]).map((tone) => (
            <Badge key={tone} tone={tone} icon={tone === 'gold' && <Crown size={12} />}>
              {pick({ fa: 'تازه', en: 'New' })}
            </Badge>
          ))}
          <Num value={1234567} />
          <Num value={1234567} latin />
        </Row>
      </Example>
      <Example title="Bones, Skeleton">
        <Bones label="Loading" className="flex items-center gap-3">
          <Bone className="size-11 rounded-full" />
          <div className="grid flex-1 gap-2">
            <Bone className="h-4 w-1/2" />
            <Bone className="h-3 w-4/5" />
          </div>
        </Bones>
        <Skeleton className="h-24 rounded-card" />
      </Example>
    </>
  )
}
