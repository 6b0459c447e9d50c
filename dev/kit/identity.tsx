import { useNum, usePick } from '#/core/i18n/hooks'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { AVATARS, avatarArt } from '#/ui/identity/avatars'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Photo } from '#/ui/identity/Photo'
import { StyledName } from '#/ui/identity/StyledName'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { CoinArt, CoinsArt, DiamondArt, GemsArt, GiftBoxArt } from '#/ui/kit/currency/CurrencyArt'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import { CurrencyChip } from '#/unused/CurrencyChip'
import { Example, Row } from './Example'

const AURAS = ['glow', 'ember', 'frost', 'aurora', 'royal', 'nova']
const NAMES = ['ember', 'frost', 'mint', 'rose', 'gold', 'royal', 'neon', 'steel']
const avatarTile = (id: string) => avatarArt(id, 'tile')
const faces = AVATARS.map(({ id }) => ({ src: avatarTile(id) }))

export default function Identity() {
  const pick = usePick()
  const num = useNum()
  const name = pick({ fa: 'نیلوفر سپهری', en: 'Niloufar Sepehri' })
  const sara = { name, photo: avatarTile('av-29') }
  return (
    <>
      <Example title="PersonFace" note="sizes; empty, failed photo; presence, frame, seal; gold, each aura, all at once">
        <Row>
          {(['xs', 'sm', 'md', 'lg', 'xl'] as const).map((size) => (
            <PersonAvatar key={size} size={size} person={sara} />
          ))}
          {(['xs', 'sm', 'md', 'lg', 'xl'] as const).map((size) => (
            <PersonAvatar key={size} size={size} person={{ ...sara, gold: true, online: true }} presence />
          ))}
          <PersonAvatar person={{}} />
          <PersonAvatar person={{ photo: '/missing.jpg', fallback: avatarTile('av-28'), online: true }} presence />
          <PersonAvatar person={{ photo: avatarTile('av-24') }} frame="var(--kv-love)" presence />
          <PersonAvatar size="lg" person={{ photo: avatarTile('av-24'), photoVerified: true, online: true }} presence seal />
          {AURAS.map((kind, k) => (
            <PersonAvatar key={kind} size={54} person={{ photo: faces[k + 5]?.src, style: { aura: `aura.${kind}` } }} />
          ))}
          <PersonAvatar size={54} person={{ ...sara, gold: true, online: true, style: { aura: 'aura.nova' } }} presence />
        </Row>
      </Example>
      <Example title="PersonName" note="sealed, gold, worn; both ways of writing; cut">
        <div className="flex max-w-44 flex-col items-start">
          <PersonName person={{ name, seal: 'account' }}>
            <span className="text-ink-muted">{num(27)}</span>
          </PersonName>
          <PersonName person={{ name: 'Niloufar Sepehri of Isfahan', gold: true, photoVerified: true }} />
          <PersonName person={{ name: 'نیلوفر سپهری از اصفهان زیبا', style: { name: 'name.neon' }, seal: 'good' }} className="h2" />
          <PersonName person={{ name: 'Arash', style: { name: 'name.royal' } }} className="h2" />
        </div>
      </Example>
      <Example title="AvatarGroup">
        <Row>
          <AvatarGroup items={faces.slice(0, 5)} total={250} onClick={() => {}} />
          <AvatarGroup items={[{}, ...faces.slice(4, 5)]} size={44} />
          <AvatarGroup items={faces.slice(5)} max={4} counterStyle="solid" />
        </Row>
      </Example>
      <Example title="Photo" note="loaded, failed with a fallback, none">
        <div className="flex h-32 gap-3">
          <Photo src={avatarArt('av-31')} alt={name} className="aspect-3/4 w-auto rounded-card" />
          <Photo src="/missing.jpg" fallback={avatarArt('av-30')} className="aspect-3/4 w-auto rounded-card" />
          <Photo className="aspect-3/4 w-auto rounded-card" />
        </div>
      </Example>
      <Example title="StyledName" note="plain, gold, each style">
        <Row>
          <StyledName>{name}</StyledName>
          <StyledName gold>{name}</StyledName>
          {NAMES.map((kind) => (
            <StyledName key={kind} look={{ name: `name.${kind}` }}>
              {name}
            </StyledName>
          ))}
        </Row>
      </Example>
      <Example title="VerifiedBadge">
        <Row>
          {(['photo', 'account', 'admin', 'good'] as const).map((kind) => (
            <span key={kind} className="flex items-center gap-1">
              <VerifiedBadge kind={kind} />
              <VerifiedBadge kind={kind} size={44} onClick={() => {}} />
            </span>
          ))}
        </Row>
      </Example>
      <Example title="CoinArt, CoinsArt, DiamondArt, GemsArt, GiftBoxArt, CurrencyChip">
        <Row>
          <CoinArt size={44} />
          <CoinsArt size={44} />
          <DiamondArt size={44} />
          <GemsArt size={44} />
          <GiftBoxArt size={44} />
          <CurrencyChip currency="coin" label={pick({ fa: 'سکه', en: 'coins' })} value={num(1240)} />
          <CurrencyChip currency="gem" label={pick({ fa: 'الماس', en: 'gems' })} value={num(35)} size={20} />
        </Row>
      </Example>
      <Example title="LevelBadge" note="the nine stones; small ones; the last ones large">
        <Row>
          {[4, 14, 24, 34, 44, 54, 64, 74, 84, 100, 200].map((level) => (
            <LevelBadge key={level} level={level} />
          ))}
          <LevelBadge level={34} size={24} showNumber={false} />
          <LevelBadge level={34} size={30} />
          <LevelBadge level={78} size={120} />
          <LevelBadge level={150} size={120} />
        </Row>
      </Example>
      <Example title="AVATARS" note="the large pictures">
        <Row>
          {AVATARS.map(({ id }) => (
            <img key={id} src={avatarArt(id) ?? ''} alt={id} className="w-24 rounded-card" />
          ))}
        </Row>
      </Example>
    </>
  )
}
