/*
 * Shows the people who match the caller's filters and turns a selection of them into a CSV, copied
 * addresses or leads for a CRM. The hook useContactExport holds the preview, the selection and
 * what was prepared, and the dialog derives from these which buttons are enabled. The email filter
 * belongs to the caller, so changing it here means telling the caller and then loading a new
 * preview. Rows report ticks by key to the hook, which discards anything prepared for the previous
 * selection.
 */
import { memo } from 'react'
import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  DialogFooter,
  ErrorNotices,
  LoadMoreAtListEnd,
  ModalDialog,
  ServiceDownload,
  Skeleton,
} from '../../../kit/ui/index.ts'
import { DetailLine } from '../DetailLine.tsx'
import { getCrmHandoffPrompt, type CrmHandoffResult, type ExportRow } from './exchange.ts'
import { useContactExport } from './useContactExport.ts'

interface ExportDialogProps {
  filters: object
  /** Whether to list only people with an email address. */
  emailOnly: boolean
  onEmailOnlyChange: (emailOnly: boolean) => void
  onAsk: ((text: string) => void) | undefined
  onClose: () => void
}

/** Lets the user select people, and export them as a file, as email addresses or to a CRM. */
export function ContactExportDialog({
  filters,
  emailOnly,
  onEmailOnlyChange,
  onAsk,
  onClose,
}: ExportDialogProps) {
  // The hook uses emailOnly just for the preview that it loads on mount. A later change of the
  // prop loads nothing by itself, so it has to go through loadPreview.
  const exportState = useContactExport(filters, emailOnly)
  const { action, preview, selectedKeys, fileUrl, crmHandoffResults, status } = exportState
  const rows = preview?.rows ?? []
  const visibleRows = useIncrementallyRenderedList(rows, preview?.token)
  const selected = new Set(selectedKeys)
  // A loaded preview starts with everyone selected, so a list of 40 people is over the limit until
  // 15 are deselected. This blocks the handoff, but not the CSV or copying.
  const isTooMany = selectedKeys.length > MAX_FOR_CRM
  const canExport = !action.busy && selectedKeys.length > 0
  // One usable address is enough. If three people are selected, one without an email and one who
  // opted out, the third still enables copying.
  const canCopyAddresses =
    canExport &&
    rows.some(
      ({ key, email, subscription_status }) =>
        selected.has(key) && email && subscription_status !== 'opted_out',
    )
  // newValue is passed on explicitly, because emailOnly in this closure keeps the old value until
  // the next render. A successful load also selects all loaded people again, so a selection made
  // by hand is lost.
  const changeEmailOnly = async (newValue: boolean) => {
    onEmailOnlyChange(newValue)
    const isLoaded = await exportState.loadPreview(newValue)
    // If loading fails, the previous list stays, so restore the checkbox that filters it.
    if (!isLoaded) onEmailOnlyChange(!newValue)
  }
  // fileUrl decides which CSV control is shown in the footer. It is empty until prepareFile
  // succeeds, and is emptied again when the selection changes or a preview loads, so that the
  // download link matches the current selection.
  return (
    <ModalDialog
      title="Use your contact list"
      size="large"
      busy={action.busy}
      backdropCloses={false}
      className="qv-contact-exchange"
      onClose={onClose}
    >
      <p>
        Choose people for a CSV, copy their addresses, or prepare a CRM handoff. This does not send
        email or subscribe anyone.
      </p>
      <div className="qv-exchange-bar">
        <label>
          <input
            type="checkbox"
            checked={emailOnly}
            disabled={action.busy}
            onChange={({ target }) => void changeEmailOnly(target.checked)}
          />
          With an email address
        </label>
        <Button
          size="small"
          disabled={action.busy}
          onClick={() => void exportState.loadPreview(emailOnly)}
        >
          Refresh preview
        </Button>
      </div>
      <div className="qv-exchange-bar">
        <span role="status">
          {preview && `${selectedKeys.length} selected · ${preview.count} people`}
        </span>
        <Button
          size="small"
          disabled={action.busy || !preview}
          onClick={() =>
            exportState.changeSelection(selectedKeys.length > 0 ? [] : rows.map(({ key }) => key))
          }
        >
          {selectedKeys.length > 0 ? 'Clear selection' : 'Select all'}
        </Button>
      </div>
      <div className="qv-exchange-people">
        {!preview && action.busy && <Skeleton label="Preparing your list…" />}
        {visibleRows.items.map((row) => (
          <PersonToExport
            key={row.key}
            row={row}
            isSelected={selected.has(row.key)}
            disabled={action.busy}
            onToggle={exportState.togglePerson}
          />
        ))}
        <LoadMoreAtListEnd list={visibleRows} />
      </div>
      {!action.busy && preview?.count === 0 && (
        <p>No people match this list. Try a different filter.</p>
      )}
      {preview?.crm_available && isTooMany && (
        <p>Choose up to {MAX_FOR_CRM} people for a CRM handoff.</p>
      )}
      {crmHandoffResults.length > 0 && (
        <CrmHandoffReview results={crmHandoffResults} onAsk={onAsk} onClose={onClose} />
      )}
      {/* While the first preview is loading, the skeleton above says this. */}
      {preview && action.busy && <p role="status">Preparing your list…</p>}
      {status && <p role="status">{status}</p>}
      <ErrorNotices actionRunner={action} />
      <DialogFooter>
        {preview?.crm_available && (
          <Button
            disabled={!canExport || isTooMany}
            onClick={() => void exportState.prepareCrmHandoff()}
          >
            Prepare CRM handoff
          </Button>
        )}
        <Button disabled={!canCopyAddresses} onClick={() => void exportState.copyAddresses()}>
          Copy email addresses
        </Button>
        {fileUrl ? (
          <ServiceDownload href={fileUrl} tone="primary">
            Download contact CSV
          </ServiceDownload>
        ) : (
          <Button
            tone="primary"
            disabled={!canExport}
            onClick={() => void exportState.prepareFile()}
          >
            Prepare CSV
          </Button>
        )}
      </DialogFooter>
    </ModalDialog>
  )
}

/**
 * Inclusive: 25 selected people can be handed off, 26 can't.
 */
const MAX_FOR_CRM = 25

interface HandoffProps {
  results: CrmHandoffResult[]
  onAsk: ((text: string) => void) | undefined
  onClose: () => void
}

/**
 * The ref function is the same on every render, so React calls it when the section mounts and not
 * after each update. Results without a lead use their position as key, such as "place 2" for the
 * third one.
 */
const CrmHandoffReview = ({ results, onAsk, onClose }: HandoffProps) => (
  <section
    ref={expandAncestorsAndScroll}
    className="qv-exchange-handoff qv-shape-container"
    aria-label="Handoff review"
  >
    <h3>Handoff review</h3>
    <p>
      Saved locally in Lead Tracker. Open each lead’s Contacts &amp; CRM section to choose a
      destination, or ask Quorvin to prepare the confirmations. Quorvin checks saved CRM links
      before preparing a create. Review each destination before confirming.
    </p>
    <ul>
      {results.map(({ name, message, lead_id }, index) => (
        <li key={lead_id ?? `place ${index}`}>
          {name} — {message}
          {lead_id && ` Lead #${lead_id}.`}
        </li>
      ))}
    </ul>
    {onAsk && results.some(({ status }) => status === 'prepared') && (
      <Button
        size="small"
        onClick={() => {
          // The results stay available in this closure after the dialog closes. They are passed
          // unfiltered, because getCrmHandoffPrompt picks out the prepared leads itself.
          onClose()
          onAsk(getCrmHandoffPrompt(results))
        }}
      >
        Review with Quorvin
      </Button>
    )}
  </section>
)

interface PersonToExportProps {
  row: ExportRow
  isSelected: boolean
  disabled: boolean
  onToggle: (key: ExportRow['key']) => void
}

/**
 * Memoized so that ticking one person doesn't re-render the other rows. This depends on passing a
 * boolean instead of the selection, which changes with every tick, and on onToggle staying the
 * same function. A change of disabled still updates all visible rows.
 */
const PersonToExport = memo(function PersonToExport(props: PersonToExportProps) {
  const { row, isSelected, disabled, onToggle } = props
  const { key, name, company, email, phone, subscription_status } = row
  // A person without a name is titled by the company, which then also appears in the details. The
  // status "opted_out" is displayed as "opted out", while an empty or unknown status is left out.
  return (
    <label className="qv-exchange-person">
      <input
        type="checkbox"
        checked={isSelected}
        disabled={disabled}
        onChange={() => onToggle(key)}
      />
      <span>
        <b>{name || company || 'Contact'}</b>
        <small>
          <DetailLine details={[company, email, phone].filter(Boolean)} />
        </small>
        {subscription_status && subscription_status !== 'unknown' && (
          <small>{subscription_status.replaceAll('_', ' ')}</small>
        )}
      </span>
    </label>
  )
})
