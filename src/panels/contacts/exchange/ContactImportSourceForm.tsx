/*
 * Collects what is needed to load an import preview: the kind of source, a file and the visibility
 * of the new contacts. The form stores none of this itself. It reports each change as a partial
 * object, which the caller merges into its state, and the caller loads the preview when onReview
 * is called. Signing in to Microsoft is a separate step that only runs from its own button and
 * leaves the chosen source as it is.
 */
import { useActionRunner, useProviderSignIn } from '../../../kit/data/index.ts'
import {
  Button,
  Chip,
  Chips,
  DialogFooter,
  ErrorNotices,
  Section,
  SelectField,
  ServiceDownload,
} from '../../../kit/ui/index.ts'
import type { Visibility } from '../contacts.ts'

export interface ImportSource {
  kind: 'csv' | 'outlook'
  /**
   * Kept when the user switches to Microsoft contacts and back. The file input is then a new,
   * empty element, so the line "Chosen: …" is what still shows the file's name.
   */
  file: File | null
  /**
   * Has no effect if personalOnly is set: the field is hidden then, and the caller sends
   * "personal" instead.
   */
  visibility: Visibility
}

interface SourceChoiceProps {
  source: ImportSource
  personalOnly: boolean
  /**
   * Shared with the caller, so errors from signing in and from loading the preview both appear in
   * this form.
   */
  action: ReturnType<typeof useActionRunner>
  onChange: (part: Partial<ImportSource>) => void
  onReview: () => void
}

/** Lets the user choose a contact file, or the contacts of their Microsoft account. */
export function ContactImportSourceForm({
  source,
  personalOnly,
  action,
  onChange,
  onReview,
}: SourceChoiceProps) {
  // There are just two kinds, so everything that isn't a CSV is treated as Microsoft contacts
  // below.
  const isFile = source.kind === 'csv'
  // Nothing changes here after the sign-in. The user continues with "Review contacts."
  const signIn = useProviderSignIn(() => {})
  // Reviewing requires a file for the CSV source, and clearing the file input sets the file to
  // null, which disables the button again. For Microsoft contacts the button is enabled without
  // checking whether access was granted.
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
      <ErrorNotices actionRunner={action} />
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

/**
 * The values are sent to the service as they are, while the labels are just for display.
 */
const VISIBILITIES: { value: Visibility; label: string }[] = [
  { value: 'personal', label: 'Personal — your address book' },
  { value: 'company', label: 'Company — visible to your team' },
]
