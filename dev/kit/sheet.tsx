/*
 * Shows the variants of the kit's Sheet one at a time, with a button per variant to open it. A
 * single piece of state holds the name of the open variant, and each sheet compares its own name
 * with it, so opening one closes the others. The first value comes from the page's query, which
 * lets a link land on an open sheet. The nested variant adds a second state for the sheet inside
 * it, so the two close independently.
 */
import { Check, Crown, MessageCircle, Palette, UserX } from 'lucide-react'
import { useState } from 'react'
import { usePick } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Input } from '#/ui/kit/fields/Input'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { Example, Row } from './Example'

/**
 * Steps of 47 degrees set neighbouring rows far apart in colour. Values pass 360, and CSS wraps
 * them: index 8 gives 376, drawn as 16. The raw numbers are all different, so they also serve as
 * React keys.
 */
const HUES = Array.from({ length: 40 }, (_, k) => k * 47)
/**
 * The order here is the order of the buttons, and the literal types limit what sheetProps accepts.
 * A name added here gets a button at once, but it opens nothing until a Sheet below uses the same
 * name.
 */
const SHEETS = ['plain', 'menu', 'long', 'detents', 'form', 'locked', 'dark', 'nested'] as const

export default function Sheets() {
  const pick = usePick()
  // Null when the query has no open parameter. The text isn't checked against SHEETS, so an
  // unknown name leaves every sheet closed.
  const asked = new URLSearchParams(location.search).get('open')
  // React uses the initial value on the first render only, so later changes to the query don't
  // move this state.
  const [shown, setShown] = useState<string | null>(asked)
  // Kept apart from shown because the outer sheet must stay open, with shown still 'nested', while
  // the second one opens and closes.
  const [inner, setInner] = useState(false)
  // With shown at 'menu', sheetProps('menu') gives open true and the other seven names give false.
  // Closing sets null rather than a name, which fits whichever sheet asked.
  const sheetProps = (name: (typeof SHEETS)[number]) => ({ open: shown === name, onClose: () => setShown(null) })

  // Forty fixed-height rows give the long and detents sheets more content than fits, so their
  // scrolling can be tried under a footer.
  const rows = HUES.map((hue) => (
    <p key={hue} className="flex h-14 items-center gap-3 border-line border-b">
      <span className="size-9 rounded-full" style={{ background: `hsl(${hue} 60% 60%)` }} />
      {pick({ fa: 'یک نفر از نزدیکی شما', en: 'Somebody near you' })}
    </p>
  ))
  // Shared by several sheets: a footer in long, detents and form, part of the body in locked and
  // dark. It works in each because it clears shown without naming a sheet. In the form it only
  // closes; the typed name isn't read.
  const done = (
    <Button variant="primary" size="lg" block onClick={() => setShown(null)}>
      {pick({ fa: 'انجام شد', en: 'Done' })}
    </Button>
  )
  return (
    <Example title="Sheet" note="?only=sheet&open=menu shows one at once">
      <Row>
        {SHEETS.map((name) => (
          <Button key={name} onClick={() => setShown(name)}>
            {name}
          </Button>
        ))}
      </Row>

      <Sheet {...sheetProps('plain')} title={pick({ fa: 'یک هفته طلایی', en: 'A golden week' })} header={null}>
        <div className="flex flex-col items-center gap-2 text-center">
          <span className="mb-2 grid size-22 place-items-center rounded-full bg-gold-soft text-gold">
            <Crown size={40} />
          </span>
          <h2 className="h1">{pick({ fa: 'یک هفته طلایی', en: 'A golden week' })}</h2>
          <p className="mb-3 text-ink-muted">
            {pick({
              fa: 'هر روز کارت بیشتر، بازدیدکننده‌ها و آرامش بدون تبلیغ.',
              en: 'More cards a day, your visitors, and no ads in the way.',
            })}
          </p>
          <Button variant="gold" size="lg" block>
            {pick({ fa: 'طلایی شو', en: 'Go gold' })}
          </Button>
          <Button variant="ghost" block onClick={() => setShown(null)}>
            {pick({ fa: 'بعداً', en: 'Later' })}
          </Button>
        </div>
      </Sheet>
      <Sheet {...sheetProps('menu')} tone="grouped" title={pick({ fa: 'نیلوفر', en: 'Niloufar' })}>
        <div className="overflow-hidden rounded-card bg-surface shadow-elev-1">
          {[
            { icon: <MessageCircle size={20} />, label: pick({ fa: 'پیام بده', en: 'Say hello' }) },
            { icon: <Palette size={20} />, label: pick({ fa: 'رنگ گفت‌وگو', en: 'Colour of the chat' }) },
            { icon: <UserX size={20} />, label: pick({ fa: 'مسدود کن', en: 'Block' }), look: 'text-danger' },
          ].map(({ icon, label, look }) => (
            <PlainButton key={label} className={`flex h-13 w-full items-center gap-3 px-4 active:bg-surface-2 ${look ?? ''}`}>
              {icon}
              {label}
            </PlainButton>
          ))}
        </div>
      </Sheet>
      <Sheet {...sheetProps('long')} tall title={pick({ fa: 'نزدیک شما', en: 'Near you' })} footer={done}>
        {rows}
      </Sheet>
      <Sheet {...sheetProps('detents')} detents={[0.42, 0.9]} title={pick({ fa: 'دو بلندی', en: 'Two heights' })} footer={done}>
        {rows}
      </Sheet>
      <Sheet {...sheetProps('form')} size={0.7} title={pick({ fa: 'نام شما', en: 'Your name' })} footer={done}>
        <Input label={pick({ fa: 'نام', en: 'Name' })} name="name" />
      </Sheet>
      <Sheet
        {...sheetProps('locked')}
        locked
        backdropClassName="bg-transparent"
        title={pick({ fa: 'زیر صفحه', en: 'Below the page' })}
        header={null}
      >
        <p className="mb-4">{pick({ fa: 'صفحهٔ پشت هنوز کار می‌کند.', en: 'The page behind still works.' })}</p>
        {done}
      </Sheet>
      <Sheet {...sheetProps('dark')} scheme="dark" title={pick({ fa: 'همیشه شب', en: 'Always night' })}>
        {done}
      </Sheet>
      <Sheet {...sheetProps('nested')} tall title={pick({ fa: 'یکی روی دیگری', en: 'One over another' })}>
        <Button block icon={<Check size={18} />} onClick={() => setInner(true)}>
          {pick({ fa: 'باز کن', en: 'Open' })}
        </Button>
        <Sheet open={inner} onClose={() => setInner(false)} title={pick({ fa: 'دومی', en: 'The second' })}>
          {pick({ fa: 'بستن این، اولی را نگه می‌دارد.', en: 'Closing this one keeps the first.' })}
        </Sheet>
      </Sheet>
    </Example>
  )
}
