/*
 * Connects the creation dialog with what follows it. The parent decides whether the dialog is
 * open, but the document to print is held here, so the print view can stay after the dialog is
 * gone. Both are rendered independently of each other.
 */
import { useState } from 'react'
import type { TabProps } from '../../editor/tabs.ts'
import { DocumentPrintView } from '../page/DocumentPrintView.tsx'
import type { OpenTemplate } from '../records.ts'
import { CreateDocumentDialog } from './CreateDocumentDialog.tsx'
import type { CreatedDocument } from './templates.ts'

interface DocumentCreationProps extends Pick<TabProps, 'openTab'> {
  companyId: number
  template: OpenTemplate
  isDialogOpen: boolean
  onDialogClose: () => void
}

/**
 * The dialog for creating a document. Afterwards, opens the document or, if the service hasn't
 * stored it, displays it for printing.
 */
export function DocumentCreation(props: DocumentCreationProps) {
  const { companyId, template, isDialogOpen, onDialogClose, openTab } = props
  const [printedDocument, setPrintedDocument] = useState<CreatedDocument | null>(null)
  return (
    <>
      {isDialogOpen && (
        <CreateDocumentDialog
          companyId={companyId}
          template={template}
          onClose={onDialogClose}
          onCreated={(document) => {
            onDialogClose()
            // A missing, null or zero id counts as not stored. The HTML in the result is then
            // displayed directly, and it is kept until the print view is closed.
            if (document.id) openTab('documents', { documentId: document.id })
            else setPrintedDocument(document)
          }}
        />
      )}
      {printedDocument && (
        <DocumentPrintView
          name={printedDocument.name || 'Document'}
          html={printedDocument.html}
          onClose={() => setPrintedDocument(null)}
        />
      )}
    </>
  )
}
