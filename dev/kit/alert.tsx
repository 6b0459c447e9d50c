import { useEffect } from 'react'
import { usePick } from '#/core/i18n/hooks'
import { avatarArt } from '#/ui/identity/avatars'
import { Button } from '#/ui/kit/buttons/Button'
import { Alert } from '#/ui/kit/notices/Alert'
import { type AlertSpec, pushAlert } from '#/ui/kit/notices/alertStore'
import { Example, Row } from './Example'

export default function Alerts() {
  const pick = usePick()
  const asked = new URLSearchParams(location.search).get('alert')
  const specs: AlertSpec[] = [
    { id: 'brand', title: pick({ fa: 'پیوند کپی شد', en: 'Link copied' }) },
    {
      id: 'love',
      tone: 'love',
      title: pick({ fa: 'نیلوفر شما را پسندید', en: 'Niloufar likes you' }),
      body: pick({ fa: 'سلام کنید و ببینید چه می‌شود', en: 'Say hello and see what happens' }),
    },
    {
      id: 'gold',
      tone: 'gold',
      title: pick({ fa: '۲۰ سکه به کیف پول رسید', en: '20 coins added to your wallet' }),
      action: { label: pick({ fa: 'دیدن', en: 'See' }), onPress: () => {} },
    },
    { id: 'success', tone: 'success', title: pick({ fa: 'هدیه فرستاده شد', en: 'Gift sent' }) },
    { id: 'warning', tone: 'warning', title: pick({ fa: 'الماسی برای تبدیل نیست', en: 'No gems to exchange' }) },
    { id: 'danger', tone: 'danger', title: pick({ fa: 'فرستاده نشد', en: 'Not sent' }), place: 'bottom' },
    { id: 'info', tone: 'info', title: pick({ fa: 'نسخهٔ تازه آماده است', en: 'A new version is ready' }), ms: 0 },
    {
      id: 'reply',
      name: pick({ fa: 'نیلوفر', en: 'Niloufar' }),
      avatar: avatarArt('av-27', 'tile') ?? undefined,
      title: pick({ fa: 'نیلوفر', en: 'Niloufar' }),
      body: pick({ fa: 'یک دست شطرنج؟', en: 'A game of chess?' }),
      reply: (text) => pushAlert({ id: 'sent', tone: 'success', title: text }),
      replyLabel: pick({ fa: 'پاسخ', en: 'Reply' }),
      sendLabel: pick({ fa: 'فرستادن', en: 'Send' }),
    },
  ]
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, for a photograph
  useEffect(() => {
    const spec = specs.find(({ id }) => id === asked)
    if (spec) pushAlert({ ...spec, ms: 0 })
  }, [])
  return (
    <Example title="Alert" note="?only=alert&alert=reply shows one at once">
      <Alert />
      <Row>
        {specs.map((spec) => (
          <Button key={spec.id} onClick={() => pushAlert(spec)}>
            {spec.id}
          </Button>
        ))}
      </Row>
    </Example>
  )
}
