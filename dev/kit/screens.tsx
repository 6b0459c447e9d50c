import {
  Bell,
  Camera,
  ChevronDown,
  EllipsisVertical,
  Eye,
  EyeOff,
  Flag,
  Gift,
  Heart,
  Lock,
  LogOut,
  MapPin,
  MessageCircle,
  Moon,
  Search,
  Share2,
  ShieldCheck,
  SlidersHorizontal,
  Trash2,
  Undo2,
  User,
  UserPlus,
  Users,
  UserX,
  X,
} from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useNum, usePick } from '#/core/i18n/hooks'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Rise } from '#/ui/kit/animation/Rise'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { Card } from '#/ui/kit/Card'
import { Input } from '#/ui/kit/fields/Input'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { StatRow } from '#/ui/kit/lists/StatRow'
import { EmptyAlbum, FirstHello, LostLine, NothingFound, QuietCity, SleepingBell } from '#/ui/kit/pictures/drawings'
import { scene } from '#/ui/kit/pictures/scene'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { Screen } from '#/ui/kit/screens/Screen'
import { TabHeader } from '#/ui/kit/screens/TabHeader'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { ActionSheet } from '#/ui/kit/sheets/ActionSheet'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { Badge } from '#/ui/kit/text/Badge'
import { Example } from './Example'

/** A whole phone screen on this page. */
const Phone = ({ children }: { children: ReactNode }) => (
  <div className="relative h-[740px] w-[360px] shrink-0 transform-gpu overflow-hidden rounded-[32px] bg-bg shadow-elev-2 ring-1 ring-line-strong">
    {children}
  </div>
)

const TARANEH = { name: 'Taraneh', gold: true, online: true, photoVerified: true, photo: scene(4) }

function Profile() {
  const pick = usePick()
  const num = useNum()
  const [menu, setMenu] = useState(false)
  const [ask, question] = useConfirm()
  const name = TARANEH.name
  return (
    <Screen
      title={name}
      picture={
        <div className="relative">
          <img src={scene(5)} alt="" className="h-88 w-full object-cover" />
          {/* Controls on photos always use the dark theme. */}
          <div
            data-theme="dark"
            className="absolute inset-x-0 bottom-0 bg-linear-to-t from-black/80 to-transparent px-4 pt-16 pb-4 text-white"
          >
            <p className="text-[28px] leading-10">
              <PersonName person={TARANEH} className="font-bold">
                <span className="font-normal">{num(24)}</span>
              </PersonName>
            </p>
            <p className="small flex items-center gap-1.5">
              <MapPin size={15} />
              {pick({ fa: 'تهران، یوسف‌آباد', en: 'Tehran, Yousefabad' })}
            </p>
          </div>
        </div>
      }
      action={
        <IconButton label={pick({ fa: 'بیشتر', en: 'More' })} className="size-11 rounded-full" onClick={() => setMenu(true)}>
          <EllipsisVertical size={20} />
        </IconButton>
      }
      footer={
        <div className="flex gap-2.5">
          <Button size="lg" className="flex-1" icon={<MessageCircle size={20} />}>
            {pick({ fa: 'پیام', en: 'Message' })}
          </Button>
          <Button size="lg" variant="primary" tone="love" className="flex-2" icon={<Heart size={20} fill="currentColor" />}>
            {pick({ fa: 'لایک', en: 'Like' })}
          </Button>
        </div>
      }
    >
      <StatRow
        stats={[
          { label: pick({ fa: 'بازدید', en: 'Views' }), value: 2480, icon: <Eye size={14} /> },
          { label: pick({ fa: 'دوست', en: 'Friends' }), value: 136, icon: <Users size={14} /> },
          { label: pick({ fa: 'لایک', en: 'Likes' }), value: 912, icon: <Heart size={14} /> },
        ]}
      />
      <Card className="p-4">
        {pick({
          fa: 'عصرها با دوربین راه می‌افتم توی کوچه‌ها. اگر پنجرهٔ قشنگی سراغ دارید، نشانی‌اش را بفرستید.',
          en: 'In the evenings I walk the alleys with my camera. Know a beautiful window? Send me the way.',
        })}
      </Card>
      <Card className="flex flex-col gap-3 p-4">
        <h2 className="h3">{pick({ fa: 'علاقه‌ها', en: 'Interests' })}</h2>
        <div className="flex flex-wrap gap-2">
          <Chip active tone="love">
            {pick({ fa: 'عکاسی', en: 'Photography' })}
          </Chip>
          <Chip active tone="love">
            {pick({ fa: 'سفر', en: 'Travel' })}
          </Chip>
          <Chip>{pick({ fa: 'نقاشی', en: 'Painting' })}</Chip>
          <Chip>{pick({ fa: 'کتاب', en: 'Books' })}</Chip>
        </div>
      </Card>
      <Card className="grid grid-cols-3 gap-2 p-3">
        {[2, 7, 9, 11, 14, 17].map((seed) => (
          <img key={seed} src={scene(seed)} alt="" className="aspect-square w-full rounded-2xl object-cover" />
        ))}
      </Card>
      <ActionSheet
        open={menu}
        onClose={() => setMenu(false)}
        title={name}
        actions={[
          { label: pick({ fa: 'اشتراک‌گذاری', en: 'Share' }), icon: <Share2 size={19} />, onPress: () => {} },
          { label: pick({ fa: 'گزارش', en: 'Report' }), icon: <Flag size={19} />, tone: 'warning', onPress: () => {} },
          {
            label: pick({ fa: 'مسدود کردن', en: 'Block' }),
            icon: <UserX size={19} />,
            danger: true,
            onPress: () =>
              ask({
                danger: true,
                icon: <UserX size={28} />,
                title: pick({ fa: 'ترانه مسدود شود؟', en: 'Block Taraneh?' }),
                text: pick({ fa: 'دیگر همدیگر را نمی‌بینید.', en: 'You won’t see each other any more.' }),
                confirm: pick({ fa: 'مسدود کردن', en: 'Block' }),
                run: () => new Promise((resolve) => setTimeout(resolve, 900)),
              }),
          },
        ]}
      />
      {question}
    </Screen>
  )
}

function Settings() {
  const pick = usePick()
  const num = useNum()
  const [hidden, setHidden] = useState(true)
  const [night, setNight] = useState(false)
  const [search, setSearch] = useState('')
  const [ask, question] = useConfirm()
  return (
    <Screen title={pick({ fa: 'تنظیمات', en: 'Settings' })} onRefresh={() => new Promise((resolve) => setTimeout(resolve, 900))}>
      <Input
        type="search"
        icon={<Search size={18} />}
        placeholder={pick({ fa: 'جست‌وجو در تنظیمات', en: 'Search settings' })}
        value={search}
        onChange={(event) => setSearch(event.target.value)}
        onClear={() => setSearch('')}
      />
      <ListGroup>
        <ListRow
          lead={<PersonAvatar person={TARANEH} size={52} presence />}
          title={<PersonName person={TARANEH} />}
          hint={<bdi>@taraneh</bdi>}
          trailing={
            <Button size="sm" variant="tonal">
              {pick({ fa: 'ویرایش', en: 'Edit' })}
            </Button>
          }
          onClick={() => {}}
          className="tone-love lit-start min-h-20"
        />
      </ListGroup>
      <ListGroup title={pick({ fa: 'شما', en: 'You' })}>
        <ListRow
          icon={<User size={19} />}
          title={pick({ fa: 'حساب', en: 'Account' })}
          hint={pick({ fa: 'شماره، ایمیل و نام کاربری', en: 'Number, e-mail and username' })}
          onClick={() => {}}
        />
        <ListRow
          icon={<Heart size={19} />}
          tone="love"
          title={pick({ fa: 'فعالیت شما', en: 'Your activity' })}
          value={num(146)}
          onClick={() => {}}
        />
        <ListRow
          icon={<ShieldCheck size={19} />}
          tone="success"
          title={pick({ fa: 'امنیت', en: 'Security' })}
          badge={pick({ fa: 'گذرواژه ندارید', en: 'No password' })}
          badgeTone="warning"
          onClick={() => {}}
        />
      </ListGroup>
      <ListGroup
        title={pick({ fa: 'دیده شدن', en: 'Being seen' })}
        hint={pick({ fa: 'دوستانتان همیشه شما را می‌بینند.', en: 'Your friends always see you.' })}
      >
        <ListRow
          icon={<EyeOff size={19} />}
          title={pick({ fa: 'پنهان در اطراف', en: 'Hidden in Around' })}
          hint={pick({
            fa: 'کارت شما به کسی نشان داده نمی‌شود و شما همچنان کارت‌ها را می‌بینید.',
            en: 'Nobody gets your card, and you still see theirs.',
          })}
          wrap
          checked={hidden}
          onChange={setHidden}
        />
        <ListRow
          icon={<Moon size={19} />}
          tone="info"
          title={pick({ fa: 'آرامش شب', en: 'Quiet nights' })}
          checked={night}
          onChange={setNight}
        />
        <ListRow icon={<Bell size={19} />} title={pick({ fa: 'اعلان‌ها', en: 'Notifications' })} disabled onClick={() => {}} />
      </ListGroup>
      <ListGroup>
        <ListRow
          icon={<LogOut size={19} className="mirror" />}
          tone="neutral"
          title={pick({ fa: 'خروج', en: 'Sign out' })}
          onClick={() => {}}
        />
        <ListRow
          icon={<Trash2 size={19} />}
          danger
          title={pick({ fa: 'حذف حساب', en: 'Delete account' })}
          onClick={() =>
            ask({
              danger: true,
              icon: <Trash2 size={28} />,
              title: pick({ fa: 'حساب حذف شود؟', en: 'Delete your account?' }),
              text: pick({ fa: 'این کار برگشت ندارد.', en: 'There is no way back.' }),
              confirm: pick({ fa: 'حذف حساب', en: 'Delete account' }),
            })
          }
        />
      </ListGroup>
      {question}
    </Screen>
  )
}

function Around() {
  const pick = usePick()
  return (
    <div className="absolute inset-0 overflow-y-auto">
      <TabHeader
        title={pick({ fa: 'اطراف', en: 'Around' })}
        start={
          <HeaderButton label={pick({ fa: 'کجا', en: 'Where' })} icon={<MapPin size={16} />}>
            {pick({ fa: 'سراسر ایران', en: 'Across Iran' })}
          </HeaderButton>
        }
        end={
          <>
            <HeaderButton label={pick({ fa: 'هدیه', en: 'Gift' })} icon={<Gift size={20} />} count={2} />
            <HeaderButton label={pick({ fa: 'فیلترها', en: 'Filters' })} icon={<SlidersHorizontal size={20} />} />
          </>
        }
      />
      <div className="px-4 pb-8">
        <img src={scene(12)} alt="" className="h-96 w-full rounded-sheet object-cover" />
        <div dir="ltr" className="-mt-8 relative flex items-center justify-center gap-4">
          <RoundButton label="Undo" size="sm" tone="gold" mark={<Lock size={10} strokeWidth={3} />}>
            <Undo2 size={21} strokeWidth={2.3} />
          </RoundButton>
          <RoundButton label="Pass">
            <X size={27} strokeWidth={2.6} />
          </RoundButton>
          <RoundButton label="Like" size="lg" look="filled" tone="love" className="ring-4 ring-ground">
            <Heart size={31} fill="currentColor" />
          </RoundButton>
          <RoundButton label="Gift" size="sm" tone="diamond">
            <Gift size={21} />
          </RoundButton>
        </div>
        <EmptyState
          drawing={<SleepingBell />}
          title={pick({ fa: 'شهر آرام است', en: 'The city is quiet' })}
          text={pick({ fa: 'لایک‌ها، نوبت‌های بازی و هدیه‌ها این‌جا پیدا می‌شوند.', en: 'Likes, turns and gifts will show up here.' })}
          action={{ label: pick({ fa: 'دیدن آدم‌ها', en: 'See people' }), onPress: () => {} }}
        />
      </div>
    </div>
  )
}

const NEWS = [
  { tone: 'tone-love', fa: 'شما و بهار همدیگر را پسندیدید', en: 'You and Bahar like each other', new: true },
  { tone: 'tone-brand', fa: 'نوبت شماست؛ آرش اسبش را جلو آورد', en: 'Your turn: Arash moved his knight', new: true },
  { tone: 'tone-gold', fa: 'صندوق مأموریت‌های امروز باز شد', en: 'Today’s mission chest is open', new: true },
  { tone: 'tone-info', fa: 'سینا برایتان یک دسته‌گل فرستاد', en: 'Sina sent you a bouquet', new: false },
]

function News() {
  const pick = usePick()
  return (
    <Screen
      close
      flush
      title={pick({ fa: 'اعلان‌ها', en: 'Notifications' })}
      action={
        <IconButton label={pick({ fa: 'تنظیم', en: 'Adjust' })} className="size-11 rounded-full">
          <SlidersHorizontal size={20} />
        </IconButton>
      }
      bar={
        <Scroller className="-mx-4 flex gap-2 px-4">
          {['همه All', 'آدم‌ها People', 'پست‌ها Posts', 'بازی Games', 'جایزه‌ها Rewards'].map((both, k) => {
            const [fa = '', en = ''] = both.split(' ')
            return (
              <Chip key={en} active={k === 0}>
                {pick({ fa, en })}
              </Chip>
            )
          })}
        </Scroller>
      }
      className="px-3 pb-8"
    >
      <Rise className="flex flex-col gap-2">
        {NEWS.map((line) => {
          const row = (
            <ListRow
              key={line.en}
              lead={<PersonAvatar person={TARANEH} size={48} />}
              title={pick(line)}
              hint={pick({ fa: '۴ دقیقه پیش', en: '4 min ago' })}
              chevron={false}
              onClick={() => {}}
            />
          )
          return line.new ? (
            <Card key={line.en} className={`${line.tone} lit-start`}>
              {row}
            </Card>
          ) : (
            row
          )
        })}
      </Rise>
      <ListSkeleton rows={3} faces />
    </Screen>
  )
}

function Edit() {
  const pick = usePick()
  const [bio, setBio] = useState(pick({ fa: 'روزها معمار، شب‌ها شطرنج‌باز.', en: 'Architect by day, chess by night.' }))
  return (
    <Screen
      close
      title={pick({ fa: 'ویرایش', en: 'Edit' })}
      footer={
        <Button variant="primary" size="lg" block>
          {pick({ fa: 'ذخیره', en: 'Save' })}
        </Button>
      }
    >
      <Input
        label={pick({ fa: 'نام کاربری', en: 'Username' })}
        ltr
        icon="@"
        defaultValue="nima.sh"
        suffix={<Badge tone="success">{pick({ fa: 'آزاد', en: 'Free' })}</Badge>}
      />
      <TextArea
        label={pick({ fa: 'دربارهٔ شما', en: 'About you' })}
        value={bio}
        onChange={(event) => setBio(event.target.value)}
        maxLength={160}
        hint={pick({ fa: 'روی کارت شما می‌آید', en: 'It stands on your card' })}
      />
      <Card className="flex flex-col gap-4 p-4">
        <Input
          label={pick({ fa: 'شهر', en: 'City' })}
          placeholder={pick({ fa: 'کجا زندگی می‌کنید؟', en: 'Where do you live?' })}
          suffix={<ChevronDown size={16} />}
        />
        <Input
          label={pick({ fa: 'ایمیل', en: 'Email' })}
          ltr
          placeholder={pick({ fa: 'نشانی شما', en: 'Your address' })}
          error={pick({ fa: 'این نشانی کامل نیست', en: 'This address isn’t complete' })}
        />
        <div className="flex gap-2">
          <Chip active>{pick({ fa: 'همه', en: 'All' })}</Chip>
          <Chip>{pick({ fa: 'دوستان', en: 'Friends' })}</Chip>
          <Button size="sm">{pick({ fa: 'بازنشانی', en: 'Reset' })}</Button>
        </div>
      </Card>
      <Card className="p-4">
        <StatRow
          large
          stats={[
            { label: pick({ fa: 'بازدید امروز', en: 'Views today' }), value: 42, icon: <Eye size={16} />, tone: 'info', onClick: () => {} },
            { label: pick({ fa: 'لایک', en: 'Likes' }), value: 128, icon: <Heart size={16} />, tone: 'love' },
            { label: pick({ fa: 'دوست', en: 'Friends' }), value: 57, icon: <UserPlus size={16} />, tone: 'live' },
          ]}
        />
      </Card>
      <RoundButton label="Photo" size="xs" look="filled" tone="brand">
        <Camera size={17} />
      </RoundButton>
    </Screen>
  )
}

export default function Screens() {
  return (
    <>
      <Example title="Screen, TabHeader" note="a profile, settings, a tab, a list, a form">
        <div className="mx-[calc(50%-50vw+8px)] flex flex-wrap justify-center gap-4">
          {[Profile, Settings, Around, News, Edit].map((Page) => (
            <Phone key={Page.name}>
              <Page />
            </Phone>
          ))}
        </div>
      </Example>
      <Example title="drawings" note="for EmptyState">
        <div className="flex flex-wrap justify-center gap-4">
          {[SleepingBell, FirstHello, NothingFound, EmptyAlbum, QuietCity, LostLine].map((Drawn) => (
            <Drawn key={Drawn.name} />
          ))}
        </div>
      </Example>
    </>
  )
}
