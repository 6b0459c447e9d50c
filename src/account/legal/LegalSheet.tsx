import { usePick, useT } from '#/core/i18n/hooks'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useCloseOnLeave } from '#/ui/navigation/navigation'
import { LegalDocHeader } from './LegalDocHeader'
import { LegalDocView, LegalVersionLine } from './LegalDocView'
import { LegalIndex } from './LegalIndex'
import { legalDocMeta } from './legalDocs'
import { useLegalSheet } from './legalSheetStore'

/** Shows the list of legal documents, or one of them. */
export function LegalSheet() {
  const t = useT()
  const pick = usePick()
  const { open, back, hide } = useLegalSheet()
  useCloseOnLeave(open !== null, hide)
  const doc = open === 'index' ? null : open

  return (
    <Sheet
      open={open !== null}
      onClose={back}
      size={0.92}
      tone={doc ? 'plain' : 'grouped'}
      title={doc ? pick(legalDocMeta(doc).title) : t('legal.title')}
      header={doc ? <LegalDocHeader id={doc} onBack={back} /> : undefined}
    >
      <div key={open} ref={startPage}>
        {doc ? <LegalDocView id={doc} header={<LegalVersionLine id={doc} />} /> : <LegalIndex />}
      </div>
    </Sheet>
  )
}

/** Each page starts at its top. The button that led here is gone, so the focus moves to the sheet, and its new name is announced. */
function startPage(page: HTMLElement | null): void {
  page?.parentElement?.scrollTo({ top: 0 })
  page?.closest<HTMLElement>('[role=dialog]')?.focus({ preventScroll: true })
}
