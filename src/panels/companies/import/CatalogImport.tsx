import { useId, useRef, useState } from 'react'
import { FileLibraryPicker } from '../../../files/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  HintText,
  IconButton,
  Notice,
  ActionError,
  Section,
  SelectField,
} from '../../../kit/ui/index.ts'
import { SlowWorkNotice } from '../editor/SlowWorkNotice.tsx'
import { ImportReceipt } from './ImportReceipt.tsx'
import { CatalogImportReview } from './CatalogImportReview.tsx'
import { CatalogImportProgress } from './CatalogImportProgress.tsx'
import {
  useCatalogImport,
  type CatalogImportState,
  type ImportOptions,
} from './useCatalogImport.ts'
import './import.css'

/** Imports products or services from a file or a connected service. */
export function CatalogImport(props: ImportOptions) {
  const body = useId()
  const opener = useRef<HTMLButtonElement>(null)
  const [isPicking, setPicking] = useState(false)
  const catalogImport = useCatalogImport(props)
  const { isOpen, sources, review, error } = catalogImport
  const busy = catalogImport.runningStep !== null
  const receipt = review?.receipt

  return (
    <>
      <Button
        ref={opener}
        tone="quiet"
        size="small"
        icon="download"
        aria-expanded={isOpen}
        aria-controls={body}
        onClick={() => catalogImport.change({ isOpen: !isOpen })}
      >
        Import from CRM or file
      </Button>
      <AnimatedCollapse
        id={body}
        open={isOpen}
        keepMounted
        role="group"
        aria-label="Import company catalog"
      >
        <div className="qv-company-card qv-shape-container qv-catalog-import">
          <header data-qv-panel-controls="">
            <div>
              <h4>Bring your existing list into Quorvin</h4>
              <HintText>
                Read a source, review the items, then add what you need. Existing items stay
                unchanged.
              </HintText>
            </div>
            <IconButton
              icon="close"
              label="Close import"
              title="Close"
              onClick={() => {
                catalogImport.change({ isOpen: false })
                opener.current?.focus()
              }}
              data-qv-panel-control="close"
              data-qv-shape-preserve=""
            />
          </header>
          <CatalogSourceFields catalogImport={catalogImport} onPickFile={() => setPicking(true)} />
          {sources.error && (
            <Notice
              tone="error"
              retrying={sources.refreshing}
              onRetry={() => void sources.reload()}
            >
              {sources.error}
            </Notice>
          )}
          {sources.data?.length === 0 && (
            <HintText>
              Connect a supported CRM in Integrations, or use its CSV export. You can also upload a
              price sheet in chat and ask Quorvin to import it or create a one-off quote.
            </HintText>
          )}
          {busy && <SlowWorkNotice label="Reading or saving your catalog…" />}
          <ActionError dismissLabel="Dismiss message" onDismiss={catalogImport.clearError}>
            {error}
          </ActionError>
          {review?.status === 'reading' && <CatalogImportProgress review={review} />}
          {review?.status === 'ready' && (
            <CatalogImportReview catalogImport={catalogImport} review={review} />
          )}
          {review && review.notes.length > 0 && (
            <Section
              title={`Review notes (${review.notes.length})`}
              className="qv-section-quiet qv-catalog-notes"
              hidesTitleFromAssistant
            >
              <ul>
                {review.notes.map((note) => (
                  <li key={note}>{note}</li>
                ))}
              </ul>
            </Section>
          )}
          {receipt && <ImportReceipt receipt={receipt} />}
          {!!review?.next_cursor && ['ready', 'completed'].includes(review.status) && (
            <div>
              <Button
                disabled={busy}
                onClick={() => void catalogImport.extractItems(review.next_cursor ?? '')}
              >
                {review.status === 'ready'
                  ? 'Skip this page and read the next'
                  : 'Read next CRM page'}
              </Button>
            </div>
          )}
          {review?.status === 'failed' && (
            <div>
              <Button disabled={busy} onClick={catalogImport.startNewImport}>
                Start a new review
              </Button>
            </div>
          )}
        </div>
      </AnimatedCollapse>
      <FileLibraryPicker
        isOpen={isPicking}
        title="Choose a product or service list"
        onClose={() => setPicking(false)}
        onSelect={({ id, title, name }) => {
          catalogImport.resetImport({ file: { id, name: title || name } })
          setPicking(false)
        }}
      />
    </>
  )
}

interface CatalogSourceFieldsProps {
  catalogImport: CatalogImportState
  onPickFile: () => void
}

/** Lets the user choose where the items come from, and start reading them. */
function CatalogSourceFields({ catalogImport, onPickFile }: CatalogSourceFieldsProps) {
  const { sources, source, file, runningStep } = catalogImport
  const busy = runningStep !== null
  return (
    <div className="qv-catalog-source">
      <SelectField
        label="Read from"
        assistantFieldName="source"
        disabled={busy}
        options={[
          { value: 'files', label: 'A file in My Files' },
          ...(sources.data ?? []).map(({ id, name }) => ({ value: id, label: name })),
        ]}
        value={source}
        onChange={(chosen) => catalogImport.resetImport({ chosenSource: chosen })}
      />
      {source === 'files' && (
        <Button icon="file" disabled={busy} onClick={onPickFile}>
          {file?.name ?? 'Choose a file'}
        </Button>
      )}
      <Button
        tone="primary"
        busy={runningStep === 'extract'}
        disabled={!catalogImport.canExtract || (busy && runningStep !== 'extract')}
        onClick={() => void catalogImport.extractItems()}
      >
        {runningStep === 'extract' ? 'Working…' : 'Read and preview'}
      </Button>
      <Button
        tone="quiet"
        busy={runningStep === 'resume'}
        disabled={busy && runningStep !== 'resume'}
        onClick={() => void catalogImport.resumeReview()}
      >
        Resume review
      </Button>
    </div>
  )
}
