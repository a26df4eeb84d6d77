import { useState } from 'react'
import { useActionRunner } from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  HintText,
  NumberField,
  ActionError,
  SelectField,
  TextField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import type { MailFolder } from '../mailbox.ts'
import { MailboxSection } from '../MailboxSection.tsx'
import { findCleanupExampleEmails, type CleanupExample, type CleanupScan } from './cleanup.ts'

interface ScanFormProps {
  inboxUuid: string
  folders: readonly MailFolder[]
  busy: boolean
  onScan: (scan: CleanupScan) => void
}

const MAX_DAYS = 36_500

export function CleanupScanForm({ inboxUuid, folders, busy, onScan }: ScanFormProps) {
  const [folder, setFolder] = useState('')
  const [unreadOnly, setUnreadOnly] = useState(false)
  const [days, setDays] = useState<number | null>(0)
  const [isSuggesting, setSuggesting] = useState(false)
  const [example, setExample] = useState<CleanupExample | null>(null)
  const minAgeInDays = days ?? 0
  const startScan = () =>
    onScan({
      folder,
      unread_only: unreadOnly,
      older_than_days: minAgeInDays,
      suggest_categories: isSuggesting,
      ...(isSuggesting &&
        example && { example: { run_uuid: example.run_uuid, item_id: example.item_id } }),
    })
  return (
    <MailboxSection
      compact
      icon="folder"
      title="Start a folder scan"
      hint="Up to 20,000 emails per scan. Newest first."
    >
      <MailFolderSelect
        label="Folder to examine"
        assistantFieldName="cleanupFolder"
        emptyLabel="Choose a folder in this inbox"
        folders={folders}
        disabled={busy}
        value={folder}
        onChange={setFolder}
      />
      <CheckboxField
        label="Unread only"
        disabled={busy}
        value={unreadOnly}
        onChange={setUnreadOnly}
      />
      <NumberField
        label="Older than (days; 0 includes all ages)"
        assistantFieldName="olderThanDays"
        min={0}
        max={MAX_DAYS}
        value={days}
        onChange={setDays}
      />
      <CheckboxField
        label="Suggest cleanup categories"
        disabled={busy}
        value={isSuggesting}
        onChange={setSuggesting}
      />
      {isSuggesting && (
        <CleanupExampleSearch
          inboxUuid={inboxUuid}
          selectedExample={example}
          onChange={setExample}
        />
      )}
      <Toolbar>
        <Button
          tone="primary"
          icon="folder"
          busy={busy}
          disabled={
            !folder ||
            !Number.isInteger(minAgeInDays) ||
            minAgeInDays < 0 ||
            minAgeInDays > MAX_DAYS
          }
          onClick={startScan}
        >
          {busy ? 'Starting…' : 'Scan without moving mail'}
        </Button>
      </Toolbar>
    </MailboxSection>
  )
}

interface ExampleSearchProps {
  inboxUuid: string
  selectedExample: CleanupExample | null
  onChange: (example: CleanupExample | null) => void
}

const NO_EXAMPLES_MESSAGE =
  'No saved examples match. Search for this message in chat first, or scan without an example.'

function CleanupExampleSearch({ inboxUuid, selectedExample, onChange }: ExampleSearchProps) {
  const [query, setQuery] = useState('')
  const [results, setResults] = useState<{ query: string; examples: readonly CleanupExample[] }>()
  const { run, busy, error } = useActionRunner()
  // Ignore the example emails that were found for an earlier search text.
  const examples = results?.query === query ? results.examples : []
  const searchExampleEmails = () =>
    void run('search', async () => {
      const foundExamples = await findCleanupExampleEmails(inboxUuid, query)
      setResults({ query, examples: foundExamples })
      // Display this message like an error.
      if (foundExamples.length === 0) throw new Error(NO_EXAMPLES_MESSAGE)
    })
  return (
    <div className="qv-mailbox-step">
      <HintText>Uses message excerpts to suggest groups for review.</HintText>
      <TextField
        label="Find an example (optional)"
        assistantFieldName="exampleSearch"
        placeholder="Sender or subject from a recent email review"
        value={query}
        onChange={(text) => {
          setQuery(text)
          onChange(null)
        }}
      />
      <Toolbar>
        <Button size="small" icon="search" busy={busy} onClick={searchExampleEmails}>
          Find reviewed messages
        </Button>
      </Toolbar>
      <ActionError>{error}</ActionError>
      {examples.length > 0 && (
        <SelectField
          label="Example email"
          assistantFieldName="example"
          value={selectedExample?.item_id ?? 0}
          onChange={(id) => onChange(examples.find(({ item_id }) => item_id === id) ?? null)}
          options={[
            { value: 0, label: 'Choose an example' },
            ...examples.map(({ item_id, from_name, subject }) => ({
              value: item_id,
              label: `${from_name} · ${subject}`,
            })),
          ]}
        />
      )}
      {selectedExample && (
        <HintText>Find similar messages across senders. Scan filters still apply.</HintText>
      )}
    </div>
  )
}
