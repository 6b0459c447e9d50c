import { useEffect } from 'react'
import { LegalSheet } from '#/account/legal/LegalSheet'
import { LEGAL_DOCS } from '#/account/legal/legalDocs'
import { useLegalSheet } from '#/account/legal/legalSheetStore'
import { usePick } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Example, Row } from './Example'

const asked = new URLSearchParams(location.search).get('doc')

export default function Legal() {
  const pick = usePick()
  const show = useLegalSheet((sheet) => sheet.show)
  useEffect(() => {
    const page = asked === 'index' ? asked : LEGAL_DOCS.find(({ id }) => id === asked)?.id
    if (page) show(page)
  }, [show])
  return (
    <Example title="LegalSheet" note="?only=legal&doc=privacy shows one at once">
      <Row>
        <Button onClick={() => show('index')}>index</Button>
        {LEGAL_DOCS.map(({ id, title }) => (
          <Button key={id} onClick={() => show(id)}>
            {pick(title)}
          </Button>
        ))}
      </Row>
      <LegalSheet />
    </Example>
  )
}
