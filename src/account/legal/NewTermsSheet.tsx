import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useWhenFree } from '#/ui/navigation/interruptions/whenFree'
import { useProfileStore } from '../profileStore'
import { LegalLine } from '../signIn/LegalLine'
import { hasOldTerms } from './hasOldTerms'

/** Asks users who have accepted earlier terms to accept the current ones. If they close it, it returns at the next start. */
export function NewTermsSheet() {
  const t = useT()
  const isDue = useProfileStore(hasOldTerms)
  const acceptTerms = useProfileStore((profile) => profile.acceptTerms)
  const [isClosed, setClosed] = useState(false)
  return (
    <Sheet
      open={useWhenFree('terms', isDue && !isClosed)}
      onClose={() => setClosed(true)}
      title={t('legal.new')}
      footer={
        <Button variant="primary" size="lg" block onClick={acceptTerms}>
          {t('auth.cta.continue')}
        </Button>
      }
    >
      <LegalLine />
    </Sheet>
  )
}
