import { useState } from 'react'
import { useIncrementallyRenderedList, useLoad } from '../../../../kit/data/index.ts'
import {
  Button,
  Chip,
  Chips,
  HintText,
  List,
  LoadMoreAtListEnd,
  ListOrStatus,
  Row,
  TextField,
} from '../../../../kit/ui/index.ts'
import { loadFillSources, searchCrmContacts, type RecipientOption } from '../documents.ts'
import type { Recipient } from '../records.ts'

export const RECIPIENT_SOURCES = [
  { value: 'manual', label: 'Type it in' },
  { value: 'contact', label: 'Contacts' },
  { value: 'team', label: 'Users' },
  { value: 'crm', label: 'CRM' },
] as const

export type RecipientSource = (typeof RECIPIENT_SOURCES)[number]['value']

interface RecipientMessages {
  noContacts: string
  noUsers: string
  searchHint: string
}

const TEMPLATE_MESSAGES: RecipientMessages = {
  noContacts: 'No contacts in your Contact Manager.',
  noUsers: 'No active users on this account.',
  searchHint: 'Search your connected CRM (HubSpot, JobNimbus, or Zoho).',
}
const DOCUMENT_MESSAGES: RecipientMessages = {
  noContacts: 'No contacts found.',
  noUsers: 'No active users found.',
  searchHint: 'Search for a CRM contact.',
}

interface RecipientPickerProps {
  companyId: number
  initialSource: RecipientSource
  /** False if the recipient is for a template, or for a document that isn't created yet. */
  isExistingDocument: boolean
  onPick: (recipient: Recipient) => void
}

/**
 * Lets the user choose a document's recipient from contacts, users or a CRM, or type the details.
 */
export function RecipientPicker({
  companyId,
  initialSource,
  isExistingDocument,
  onPick,
}: RecipientPickerProps) {
  const messages = isExistingDocument ? DOCUMENT_MESSAGES : TEMPLATE_MESSAGES
  const [source, setSource] = useState(initialSource)
  const pickRecipient = ({ name, address, email }: RecipientOption) =>
    onPick({ name, address, email })
  return (
    <div className="qv-doc-sources qv-field-wide">
      <Chips role="group" aria-label="Fill from">
        {RECIPIENT_SOURCES.map(({ value, label }) => (
          <Chip
            key={value}
            label={label}
            pressed={value === source}
            onClick={() => setSource(value)}
          />
        ))}
      </Chips>
      {/* "Type it in" needs nothing here, because the fields are below this component. */}
      {source === 'contact' && (
        <RecipientOptions
          companyId={companyId}
          recipientKind="contacts"
          emptyTitle={messages.noContacts}
          onPick={pickRecipient}
        />
      )}
      {source === 'team' && (
        <RecipientOptions
          companyId={companyId}
          recipientKind="users"
          emptyTitle={messages.noUsers}
          onPick={pickRecipient}
        />
      )}
      {source === 'crm' && (
        <CrmRecipientSearch
          companyId={companyId}
          searchHint={messages.searchHint}
          onPick={pickRecipient}
        />
      )}
    </div>
  )
}

interface RecipientOptionsProps {
  companyId: number
  recipientKind: 'contacts' | 'users'
  emptyTitle: string
  onPick: (person: RecipientOption) => void
}

function RecipientOptions({ companyId, recipientKind, emptyTitle, onPick }: RecipientOptionsProps) {
  const load = useLoad(['document recipients', companyId], (signal) =>
    loadFillSources(companyId, signal),
  )
  const people = load.data?.[recipientKind]
  return (
    <ListOrStatus loadState={load} count={people?.length} empty={{ title: emptyTitle }}>
      <RecipientList people={people ?? []} onPick={onPick} />
    </ListOrStatus>
  )
}

interface RecipientListProps {
  people: readonly RecipientOption[]
  onPick: (person: RecipientOption) => void
}

function RecipientList({ people, onPick }: RecipientListProps) {
  const renderedPeople = useIncrementallyRenderedList(people, people)
  return (
    <div className="qv-doc-people">
      <List>
        {renderedPeople.items.map((person, index) => (
          <Row
            key={person.id ?? `${index} ${person.email}`}
            title={person.name || '(no name)'}
            note={person.email || person.address}
            onOpen={() => onPick(person)}
          />
        ))}
      </List>
      <LoadMoreAtListEnd list={renderedPeople} />
    </div>
  )
}

interface CrmRecipientSearchProps extends Pick<RecipientListProps, 'onPick'> {
  companyId: number
  searchHint: string
}

function CrmRecipientSearch({ companyId, searchHint, onPick }: CrmRecipientSearchProps) {
  const [text, setText] = useState('')
  const [submittedSearch, setSubmittedSearch] = useState<string | null>(null)
  const results = useLoad(
    ['crm contacts', companyId, submittedSearch],
    (signal) => searchCrmContacts(companyId, submittedSearch ?? '', signal),
    { enabled: submittedSearch !== null, keepPreviousData: true },
  )
  const { contacts = [], provider } = results.data ?? {}
  const startRecipientSearch = () => {
    if (submittedSearch === text) void results.reload()
    else setSubmittedSearch(text)
  }
  return (
    <>
      <div className="qv-doc-search">
        <TextField
          label="Search CRM contacts"
          hideLabel
          placeholder="Search CRM contacts…"
          assistantFieldName="crmQuery"
          value={text}
          onChange={setText}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return
            event.preventDefault()
            startRecipientSearch()
          }}
        />
        <Button
          busy={submittedSearch !== null && results.refreshing}
          onClick={startRecipientSearch}
        >
          Search
        </Button>
      </div>
      {submittedSearch === null ? (
        <HintText>{searchHint}</HintText>
      ) : (
        <ListOrStatus
          loadState={results}
          count={contacts.length}
          empty={{ title: provider ? `No matches in ${provider}.` : searchHint }}
        >
          <RecipientList people={contacts} onPick={onPick} />
        </ListOrStatus>
      )}
      {provider && <HintText>via {provider}</HintText>}
    </>
  )
}
