import { useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { PersonName } from '#/ui/identity/PersonName'
import { Photo } from '#/ui/identity/Photo'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { useSimilarPeople } from './similarPeople'

/** A few people who are similar to this one. A tap opens their profile. */
export function PeerTiles({ person }: { person: Person }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const peers = useSimilarPeople(person.id)
  if (!peers.length) return null
  return (
    <section className="pt-1.5">
      <h2 className="h3">{t('profile.peers')}</h2>
      <p className="small mb-3 text-ink-muted">{t('profile.peers.sub', { name: person.name })}</p>
      <div className="grid grid-cols-3 gap-2">
        {peers.map((peer) => (
          <PlainButton
            key={peer.id}
            data-theme="dark"
            className="relative aspect-[0.72] overflow-hidden rounded-card text-start text-white transition duration-150 ease-kv active:scale-96"
            feel="select"
            onClick={() => navigate(`/u/${peer.id}`, { state: { person: peer } })}
          >
            <Photo src={peer.photos[0]} fallback={peer.fallback} />
            <span className="h3 absolute inset-x-0 bottom-0 bg-linear-to-t from-black/85 to-transparent px-3 pt-9 pb-2">
              <PersonName person={peer} seal={false}>
                {peer.age > 0 && <span className="font-normal">{num(peer.age)}</span>}
              </PersonName>
            </span>
          </PlainButton>
        ))}
      </div>
    </section>
  )
}
