import { useMemo, useState } from 'react'
import { useStore } from '../../../../kit/data/index.ts'
import { HintText, Notice } from '../../../../kit/ui/index.ts'
import type { BlockNavigation } from '../DocumentEditorLayout.tsx'
import { readDocumentDesign } from '../page/design.ts'
import type { PageData } from '../page/DocumentBlockView.tsx'
import { DocumentPage } from '../page/DocumentPage.tsx'
import type { PageEditorCallbacks } from '../page/EditableText.tsx'
import { useDocumentFontCss } from '../page/useDocumentFontCss.ts'
import type { OpenDocument } from '../records.ts'
import { getDocumentRecipient } from './documentRecipient.ts'
import type { WorkingCopy } from './workingCopy.ts'

interface DocumentPreviewProps {
  workingCopy: WorkingCopy
  companyId: number
  navigation: BlockNavigation
  locked: boolean
}

/**
 * Shows a document as it will be printed. Its texts can be edited in place. `design`, `page` and
 * `pageEditor` stay the same objects until they change, so that typing in one block doesn't
 * re-render the others.
 */
export function EditableDocumentPreview({
  workingCopy,
  companyId,
  navigation,
  locked,
}: DocumentPreviewProps) {
  const document = useStore(workingCopy.store, (state) => state.document)
  const { blocks } = document.editor
  const letterhead = blocks.find(({ block_type }) => block_type === 'brand_header')
  // The letterhead contains the design of the whole document.
  const design = useMemo(() => readDocumentDesign(letterhead && [letterhead]), [letterhead])
  const fonts = useDocumentFontCss(companyId, design)
  const page = usePageData(document)
  const [pageEditor] = useState((): PageEditorCallbacks => ({
    onChange: (id, patch) => workingCopy.patch(id, () => patch),
    onTyping: workingCopy.setTyping,
  }))
  return (
    <DocumentPage
      blocks={blocks}
      design={design}
      page={page}
      fontCss={fonts.data ?? ''}
      activeBlockId={navigation.activeBlockId}
      editor={locked ? undefined : pageEditor}
      onActivate={navigation.setActiveBlock}
    >
      {fonts.error && (
        <Notice tone="warning" onRetry={() => void fonts.reload()} retrying={fonts.refreshing}>
          {fonts.error}
        </Notice>
      )}
      <HintText>
        {locked
          ? 'Sent and signed documents are read-only. Create a new document to make changes.'
          : 'Click directly into approved text on the page to edit it, or use the section controls on the left to move, hide, show, and remove content.'}
      </HintText>
    </DocumentPage>
  )
}

/**
 * Returns the data that all blocks of the page share. The object stays the same until it changes.
 */
function usePageData(document: OpenDocument): PageData {
  const { doc_type, doc_number } = document
  const { preview, template, vars } = document.editor
  const { brand_name } = template
  const { date = '' } = vars
  const { name, address, email } = getDocumentRecipient(document)
  return useMemo(
    () => ({
      doc_type,
      brand_name,
      preview,
      document_meta: { doc_number, date },
      recipient: { name, address, email },
    }),
    [doc_type, brand_name, preview, doc_number, date, name, address, email],
  )
}
