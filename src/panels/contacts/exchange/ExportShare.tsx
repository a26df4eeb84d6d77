import { memo, useCallback, useEffect, useEffectEvent, useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useActionRunner, useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  DialogFooter,
  ErrorNotices,
  IconButton,
  LoadMoreAtListEnd,
  ModalDialog,
  ServiceDownload,
  Skeleton,
} from '../../../kit/ui/index.ts'
import { copyTextWhenLoaded } from '../../../lib/clipboard.ts'
import { list, record, text, type Reader } from '../../../lib/read.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { getLinkIfSafe } from '../../../lib/urls.ts'
import { DetailLine } from '../DetailLine.tsx'
import {
  contactExchangeRequest,
  readExportPreview,
  readHandoff,
  getCrmHandoffPrompt,
  type CrmHandoffResult,
  type ExportPreview,
  type ExportRow,
} from './exchange.ts'
import './exchange.css'

export interface ExportShareProps {
  /**
   * Filters of the displayed list of people. The service uses the same filters to find the people
   * to export.
   */
  filters: object
  label?: string
  iconOnly?: boolean
  disabled?: boolean
  /** Puts a request to the assistant into the chat's message field. */
  onAsk?: (text: string) => void
}

/** Button for exporting a list of people: as a file, as email addresses, or to a CRM. */
export default function ExportShare(props: ExportShareProps) {
  const { filters, label = 'Export / share', iconOnly = false, disabled = false, onAsk } = props
  const [isOpen, setOpen] = useState(false)
  const [emailOnly, setEmailOnly] = useState(false)
  const button = { disabled, onClick: () => setOpen(true) }
  return (
    <>
      {iconOnly ? (
        <IconButton icon="download" label={label} {...button} />
      ) : (
        <Button size="small" icon="download" title={label} {...button}>
          {label}
        </Button>
      )}
      {isOpen && (
        <ContactExportDialog
          filters={filters}
          emailOnly={emailOnly}
          onEmailOnlyChange={setEmailOnly}
          onAsk={onAsk}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  )
}

interface ExportDialogProps {
  filters: object
  emailOnly: boolean
  onEmailOnlyChange: (emailOnly: boolean) => void
  onAsk: ((text: string) => void) | undefined
  onClose: () => void
}

const MAX_FOR_CRM = 25

function ContactExportDialog({
  filters,
  emailOnly,
  onEmailOnlyChange,
  onAsk,
  onClose,
}: ExportDialogProps) {
  const exportState = useContactExport(filters, emailOnly)
  const { action, preview, selected, fileUrl, handoff, status } = exportState
  const rows = preview?.rows ?? []
  const visibleRows = useIncrementallyRenderedList(rows, preview?.token)
  const selectedKeys = new Set(selected)
  const isTooMany = selected.length > MAX_FOR_CRM
  const canCopy = rows.some(
    ({ key, email, subscription_status: state }) =>
      selectedKeys.has(key) && email && state !== 'opted_out',
  )
  const isDisabled = action.busy || selected.length === 0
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
            onChange={async ({ target }) => {
              const isEmailOnly = target.checked
              onEmailOnlyChange(isEmailOnly)
              // If the people can't be loaded, the previous list stays, so restore the checkbox
              // that filters it.
              if (!(await exportState.load(isEmailOnly))) onEmailOnlyChange(!isEmailOnly)
            }}
          />
          With an email address
        </label>
        <Button
          size="small"
          disabled={action.busy}
          onClick={() => void exportState.load(emailOnly)}
        >
          Refresh preview
        </Button>
      </div>
      <div className="qv-exchange-bar">
        <span role="status">
          {preview && `${selected.length} selected · ${preview.count} people`}
        </span>
        <Button
          size="small"
          disabled={action.busy || !preview}
          onClick={() => exportState.select(selected.length > 0 ? [] : rows.map(({ key }) => key))}
        >
          {selected.length > 0 ? 'Clear selection' : 'Select all'}
        </Button>
      </div>
      <div className="qv-exchange-people">
        {!preview && action.busy && <Skeleton label="Preparing your list…" />}
        {visibleRows.items.map((row) => (
          <PersonToExport
            key={row.key}
            row={row}
            isSelected={selectedKeys.has(row.key)}
            disabled={action.busy}
            onToggle={exportState.toggle}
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
      {handoff.length > 0 && <CrmHandoffReview results={handoff} onAsk={onAsk} onClose={onClose} />}
      {preview && action.busy && <p role="status">Preparing your list…</p>}
      {status && <p role="status">{status}</p>}
      <ErrorNotices action={action} />
      <DialogFooter>
        {preview?.crm_available && (
          <Button
            disabled={isDisabled || isTooMany}
            onClick={() => void exportState.prepareHandoff()}
          >
            Prepare CRM handoff
          </Button>
        )}
        <Button disabled={action.busy || !canCopy} onClick={() => void exportState.copyAddresses()}>
          Copy email addresses
        </Button>
        {fileUrl ? (
          <ServiceDownload href={fileUrl} tone="primary">
            Download contact CSV
          </ServiceDownload>
        ) : (
          <Button
            tone="primary"
            disabled={isDisabled}
            onClick={() => void exportState.prepareFile()}
          >
            Prepare CSV
          </Button>
        )}
      </DialogFooter>
    </ModalDialog>
  )
}

interface PreparedExport {
  fileUrl: string
  handoff: CrmHandoffResult[]
}

const NOTHING_PREPARED: PreparedExport = { fileUrl: '', handoff: [] }

/**
 * Loads the people who can be exported, and prepares a file or a CRM export for the selected ones.
 */
function useContactExport(filters: object, emailOnly: boolean) {
  const action = useActionRunner()
  const [preview, setPreview] = useState<ExportPreview | null>(null)
  const [selected, setSelected] = useState<readonly ExportRow['key'][]>([])
  const [prepared, setPrepared] = useState(NOTHING_PREPARED)
  const [status, setStatus] = useState('')

  /**
   * Changes which people are selected for the export, and discards the file that was prepared for
   * the previous selection.
   */
  const changeSelection = useCallback(
    (change: React.SetStateAction<readonly ExportRow['key'][]>) => {
      setPrepared(NOTHING_PREPARED)
      setSelected(change)
    },
    [],
  )
  const toggle = useCallback(
    (key: ExportRow['key']) =>
      changeSelection((chosen) =>
        chosen.includes(key) ? chosen.filter((other) => other !== key) : [...chosen, key],
      ),
    [changeSelection],
  )

  const loadExportPreview = (onlyWithEmail: boolean) =>
    action.run('work', async () => {
      const exportFilters = { ...filters, email_only: onlyWithEmail }
      const loadedPreview = await contactExchangeRequest(
        'export-preview',
        exportFilters,
        readExportPreview,
      )
      setPreview(loadedPreview)
      changeSelection(loadedPreview.rows.map(({ key }) => key))
      setStatus('')
    })
  const loadInitially = useEffectEvent(() => loadExportPreview(emailOnly))
  useEffect(() => void loadInitially(), [])

  const requestStep = <Answer,>(
    name: 'export-link' | 'copy-emails' | 'handoff',
    read: Reader<Answer>,
  ) => contactExchangeRequest(name, { token: preview?.token, keys: selected }, read)
  return {
    action,
    preview,
    selected,
    status,
    ...prepared,
    load: loadExportPreview,
    toggle,
    select: changeSelection,
    prepareFile: () =>
      action.run('work', async () => {
        const { url } = await requestStep('export-link', record({ url: getLinkIfSafe }))
        setPrepared((current) => ({ ...current, fileUrl: url }))
      }),
    copyAddresses: () =>
      action.run('work', async () => {
        const response = requestStep('copy-emails', record({ emails: list(text) }))
        await copyTextWhenLoaded(response.then(({ emails }) => emails.join('; ')))
        const { emails } = await response
        const addresses = formatCountWithNoun(emails.length, 'address', 'addresses')
        setStatus(`${addresses} copied. Known opt-outs excluded.`)
      }),
    prepareHandoff: () =>
      action.run('work', async () => {
        const { results } = await requestStep('handoff', readHandoff)
        emitResourceChanged(['lead_tracker', 'contacts'])
        setPrepared((current) => ({ ...current, handoff: results }))
      }),
  }
}

interface HandoffProps {
  results: CrmHandoffResult[]
  onAsk: ((text: string) => void) | undefined
  onClose: () => void
}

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

const PersonToExport = memo(function PersonToExport(props: PersonToExportProps) {
  const { row, isSelected, disabled, onToggle } = props
  const { key, name, company, email, phone, subscription_status: state } = row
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
        {state && state !== 'unknown' && <small>{state.replaceAll('_', ' ')}</small>}
      </span>
    </label>
  )
})
