import { memo, useCallback, useEffect, useRef, useState } from 'react'
import {
  useActionRunner,
  useIncrementallyRenderedList,
  useProviderSignIn,
} from '../../../kit/data/index.ts'
import {
  Button,
  Chip,
  Chips,
  DialogFooter,
  ErrorNotices,
  LoadMoreAtListEnd,
  ModalDialog,
  Section,
  SelectField,
  ServiceDownload,
} from '../../../kit/ui/index.ts'
import type { Visibility } from '../contacts.ts'
import {
  contactExchangeRequest,
  readImportPreview,
  readSavedImport,
  getRemainingImportBatches,
  type ImportPreview,
  type ImportResult,
  type ImportResults,
  type ImportRow,
} from './exchange.ts'
import './exchange.css'

interface ImportDialogProps {
  personalOnly: boolean
  onClose: () => void
  /** Called when contacts were imported, even if only some of them could be saved. */
  onSaved: () => unknown
}

/**
 * Dialog that imports contacts from a file or another address book. The user reviews them first.
 */
export function ContactImportDialog({ personalOnly, onClose, onSaved }: ImportDialogProps) {
  const [preview, setPreview] = useState<ImportPreview | null>(null)
  const [source, setSource] = useState<ImportSource>({
    kind: 'csv',
    file: null,
    visibility: 'personal',
  })
  const action = useActionRunner()
  const loadContactImportPreview = () =>
    action.run('work', async () => {
      const form = new FormData()
      form.set('source', source.kind)
      form.set('visibility', personalOnly ? 'personal' : source.visibility)
      if (source.file) form.set('file', source.file)
      setPreview(await contactExchangeRequest('import-preview', form, readImportPreview))
    })
  return (
    <ModalDialog
      title="Bring in your contacts"
      size="large"
      busy={action.busy}
      backdropCloses={false}
      className="qv-contact-exchange"
      onClose={onClose}
    >
      <p>
        Choose a source, review the people, then save. Existing contacts keep their current details.
      </p>
      {preview ? (
        <ContactImportReview
          key={preview.token}
          preview={preview}
          action={action}
          onSaved={onSaved}
          onBack={() => {
            action.clearError()
            setPreview(null)
          }}
        />
      ) : (
        <ContactImportSourceForm
          source={source}
          personalOnly={personalOnly}
          action={action}
          onChange={(part) => setSource((current) => ({ ...current, ...part }))}
          onReview={loadContactImportPreview}
        />
      )}
    </ModalDialog>
  )
}

interface ImportSource {
  kind: 'csv' | 'outlook'
  file: File | null
  visibility: Visibility
}

interface SourceChoiceProps {
  source: ImportSource
  personalOnly: boolean
  action: ReturnType<typeof useActionRunner>
  onChange: (part: Partial<ImportSource>) => void
  onReview: () => void
}

function ContactImportSourceForm({
  source,
  personalOnly,
  action,
  onChange,
  onReview,
}: SourceChoiceProps) {
  const isFile = source.kind === 'csv'
  const signIn = useProviderSignIn(() => {})
  return (
    <>
      <Chips role="group" aria-label="Source">
        <Chip
          label="Contact file"
          pressed={isFile}
          disabled={action.busy}
          onClick={() => onChange({ kind: 'csv' })}
        />
        <Chip
          label="Microsoft contacts"
          pressed={!isFile}
          disabled={action.busy}
          onClick={() => onChange({ kind: 'outlook' })}
        />
      </Chips>
      {isFile ? (
        <>
          <label className="qv-field">
            <span>Google Contacts, Outlook or Quorvin CSV</span>
            <input
              type="file"
              accept=".csv,text/csv"
              disabled={action.busy}
              onChange={({ target }) => onChange({ file: target.files?.[0] ?? null })}
            />
          </label>
          {source.file && <p>Chosen: {source.file.name}</p>}
          <div>
            <ServiceDownload href="/contacts/import/template" size="small" tone="quiet">
              Download the Quorvin template
            </ServiceDownload>
          </div>
          <Section title="Where do I get my contact file?" className="qv-section-quiet">
            <p>
              In Google Contacts, choose Export → Google CSV. In Outlook People, choose Manage
              contacts → Export contacts. Upload that file here. No Gmail permission is needed.
            </p>
          </Section>
        </>
      ) : (
        <>
          <p>
            Read contacts from your connected Microsoft account’s default Contacts folder. This does
            not change anything in Outlook.
          </p>
          <div>
            <Button
              disabled={action.busy}
              onClick={() => void action.run('sign in', () => signIn(MICROSOFT_ACCESS))}
            >
              Enable Microsoft contact access
            </Button>
          </div>
          <p>
            After granting access, return here and choose Review contacts. Other contact folders can
            be imported using CSV.
          </p>
        </>
      )}
      {!personalOnly && (
        <SelectField<Visibility>
          label="Save these contacts as"
          options={VISIBILITIES}
          disabled={action.busy}
          value={source.visibility}
          onChange={(visibility) => onChange({ visibility })}
        />
      )}
      <ErrorNotices action={action} />
      <DialogFooter>
        <Button
          tone="primary"
          busy={action.busy}
          disabled={isFile && !source.file}
          onClick={onReview}
        >
          {action.busy ? 'Reading contacts…' : 'Review contacts'}
        </Button>
      </DialogFooter>
    </>
  )
}

const MICROSOFT_ACCESS = '/settings/integrations/microsoft/contacts-connect'

const VISIBILITIES: { value: Visibility; label: string }[] = [
  { value: 'personal', label: 'Personal — your address book' },
  { value: 'company', label: 'Company — visible to your team' },
]

interface ReviewProps {
  preview: ImportPreview
  action: ReturnType<typeof useActionRunner>
  onSaved: () => unknown
  onBack: () => void
}

function ContactImportReview({ preview, action, onSaved, onBack }: ReviewProps) {
  const { token, rows } = preview
  const [selected, setSelected] = useState<readonly number[]>(() =>
    rows.filter(({ status }) => status === 'new').map(({ index }) => index),
  )
  const [results, setResults] = useState<ImportResults>({})
  const isMounted = useMountedCheck()
  const visibleRows = useIncrementallyRenderedList(rows, token)
  const toggle = useCallback(
    (index: number) =>
      setSelected((chosen) =>
        chosen.includes(index) ? chosen.filter((other) => other !== index) : [...chosen, index],
      ),
    [],
  )
  const saveSelectedContacts = () =>
    action.run('work', async () => {
      try {
        for (const indices of getRemainingImportBatches(selected, results)) {
          if (!isMounted()) return
          const answer = await contactExchangeRequest(
            'import-save',
            { token, indices },
            readSavedImport,
          )
          setResults((current) => ({ ...current, ...answer.results }))
        }
      } finally {
        // Don't wait until the list of contacts has been reloaded, because this takes longer than
        // saving.
        void onSaved()
      }
    })

  const loadedResults = Object.values(results)
  const savedCount = loadedResults.filter((result) => result?.status === 'saved').length
  const isDone = getRemainingImportBatches(selected, results).length === 0
  const selectedRows = new Set(selected)
  return (
    <>
      <div className="qv-exchange-bar">
        <span role="status">
          {selected.length} selected · {rows.length} reviewed
        </span>
        <Button size="small" disabled={action.busy} onClick={onBack}>
          Choose another source
        </Button>
      </div>
      <p>
        Duplicates and incomplete rows are marked below. Nothing is subscribed to marketing email.
      </p>
      <div className="qv-exchange-people">
        {visibleRows.items.map((row) => (
          <PersonToImport
            key={row.index}
            row={row}
            isSelected={selectedRows.has(row.index)}
            result={results[row.index]}
            disabled={action.busy}
            onToggle={toggle}
          />
        ))}
        <LoadMoreAtListEnd list={visibleRows} />
      </div>
      {loadedResults.length > 0 && (
        <p role="status">
          {savedCount} saved · {loadedResults.length - savedCount} skipped or need attention
        </p>
      )}
      <ErrorNotices action={action} />
      <DialogFooter>
        <Button
          tone="primary"
          busy={action.busy}
          disabled={isDone && !action.busy}
          onClick={() => void saveSelectedContacts()}
        >
          {action.busy ? 'Saving contacts…' : 'Save selected contacts'}
        </Button>
      </DialogFooter>
    </>
  )
}

/**
 * Returns a function that returns whether the dialog is still open, so that closing it stops the
 * import.
 */
function useMountedCheck() {
  const isMounted = useRef(true)
  useEffect(() => {
    isMounted.current = true
    return () => void (isMounted.current = false)
  }, [])
  return () => isMounted.current
}

interface PersonToImportProps {
  row: ImportRow
  isSelected: boolean
  result: ImportResult | undefined
  disabled: boolean
  onToggle: (index: number) => void
}

const PersonToImport = memo(function PersonToImport(props: PersonToImportProps) {
  const { row, isSelected, result, disabled, onToggle } = props
  const { first_name, last_name, email, company } = row.fields
  const name = [first_name, last_name].filter(Boolean).join(' ')
  return (
    <label className="qv-exchange-person">
      <input
        type="checkbox"
        aria-label={name || 'Name missing'}
        checked={isSelected}
        disabled={disabled || row.status !== 'new' || result !== undefined}
        onChange={() => onToggle(row.index)}
      />
      <span>
        <b>{name || 'Name missing'}</b>
        <small>{email || company || 'No email'}</small>
        <small data-status={result?.status ?? row.status}>
          {result?.message || row.reason || 'New contact'}
        </small>
      </span>
    </label>
  )
})
