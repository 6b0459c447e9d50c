import { Search } from 'lucide-react'
import { useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { INTEREST_GROUPS, INTERESTS, type Interest, interestById, searchInterests } from '#/people/interests'
import { cn } from '#/ui/kit/cn'
import { Input } from '#/ui/kit/fields/Input'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { useProfileStore } from '../profileStore'
import { InterestChip } from './InterestChip'
import { StepHeader } from './StepHeader'
import { MAX_INTERESTS, MIN_INTERESTS } from './setupSteps'

export function InterestsStep() {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const interests = useProfileStore((profile) => profile.interests)
  const chosen = interests.length
  const [query, setQuery] = useState('')
  const enough = chosen >= MIN_INTERESTS
  const found = query.trim() ? searchInterests(query) : null
  // A newer version may know more. These also take places, so the user can remove them.
  const others = interests.filter((id) => !interestById(id)).map((id) => ({ id, emoji: '✨', label: { fa: id, en: id } }))

  return (
    <>
      <StepHeader title={t('setup.interests.title')} sub={t('setup.interests.sub')} />
      <p className="small mb-3 flex justify-between text-ink-muted" aria-live="polite">
        {enough ? t('setup.interests.more', { max: num(MAX_INTERESTS) }) : t('setup.interests.min', { n: num(MIN_INTERESTS) })}
        <span className={cn('font-bold', enough ? 'text-success' : 'text-ink-faint')}>
          {t('setup.interests.count', { n: num(chosen), max: num(MAX_INTERESTS) })}
        </span>
      </p>
      <Input
        value={query}
        aria-label={t('setup.interests.search')}
        placeholder={t('setup.interests.search')}
        enterKeyHint="search"
        icon={<Search size={18} />}
        onChange={(event) => setQuery(event.target.value)}
        onClear={() => setQuery('')}
      />
      {found?.length === 0 && <EmptyState small drawing={<NothingFound />} title={t('setup.interests.none')} />}
      {!found && others.length > 0 && <Interests list={others} className="mt-4" />}
      {found ? (
        <Interests list={found} className="mt-4" />
      ) : (
        INTEREST_GROUPS.map(({ id, label }) => (
          <section key={id} className="mt-5">
            <h2 className="small mb-2.5 font-bold text-ink-muted">{pick(label)}</h2>
            <Interests list={INTERESTS.filter(({ group }) => group === id)} />
          </section>
        ))
      )}
    </>
  )
}

function Interests({ list, className }: { list: readonly Omit<Interest, 'group'>[]; className?: string }) {
  const pick = usePick()
  const interests = useProfileStore((profile) => profile.interests)
  const toggleInterest = useProfileStore((profile) => profile.toggleInterest)
  const full = interests.length >= MAX_INTERESTS
  return (
    <div className={cn('flex flex-wrap gap-2', className)}>
      {list.map((interest) => {
        const on = interests.includes(interest.id)
        return (
          <InterestChip
            key={interest.id}
            interest={interest}
            label={pick(interest.label)}
            on={on}
            muted={full && !on}
            onClick={() => toggleInterest(interest.id)}
          />
        )
      })}
    </div>
  )
}
