import { useState } from 'react'
import { usePanelAdapter } from '../../../../kit/context/index.ts'
import { useGrowingList, useLoad } from '../../../../kit/data/index.ts'
import {
  Button,
  Chip,
  Chips,
  Hint,
  List,
  ListEnd,
  ListStates,
  Row,
  TextField,
} from '../../../../kit/ui/index.ts'
import { loadFillSources, searchCrm, type KnownPerson } from '../documents.ts'
import type { Recipient } from '../records.ts'
import { RECIPIENT_SOURCES, type RecipientSource } from './SectionHost.ts'

export interface RecipientWords {
  noContacts: string
  noUsers: string
  beforeSearch: string
}

export const TEMPLATE_WORDS: RecipientWords = {
  noContacts: 'No contacts in your Contact Manager.',
  noUsers: 'No active users on this account.',
  beforeSearch: 'Search your connected CRM (HubSpot, JobNimbus, or Zoho).',
}
export const DOCUMENT_WORDS: RecipientWords = {
  noContacts: 'No contacts found.',
  noUsers: 'No active users found.',
  beforeSearch: 'Search for a CRM contact.',
}

interface RecipientSourcesProps {
  companyId: number
  initially: RecipientSource
  words: RecipientWords
  onPick: (recipient: Recipient) => void
}

/** Fills in the recipient from contacts, users or a CRM, or lets the user type the details. */
export function RecipientSources({ companyId, initially, words, onPick }: RecipientSourcesProps) {
  const [source, setSource] = useState(initially)
  usePanelAdapter({ dirty: true })
  const pick = ({ name, address, email }: KnownPerson) => onPick({ name, address, email })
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
      {source === 'crm' && <CrmSearch companyId={companyId} words={words} onPick={pick} />}
      {(source === 'contact' || source === 'team') && (
        <KnownPeople
          key={source}
          companyId={companyId}
          list={source === 'contact' ? 'contacts' : 'users'}
          none={source === 'contact' ? words.noContacts : words.noUsers}
          onPick={pick}
        />
      )}
    </div>
  )
}

interface KnownPeopleProps {
  companyId: number
  list: 'contacts' | 'users'
  none: string
  onPick: (person: KnownPerson) => void
}

function KnownPeople({ companyId, list, none, onPick }: KnownPeopleProps) {
  const load = useLoad(['document recipients', companyId], (signal) =>
    loadFillSources(companyId, signal),
  )
  const people = load.data?.[list]
  return (
    <ListStates load={load} count={people?.length} empty={{ title: none }}>
      <People people={people ?? []} onPick={onPick} />
    </ListStates>
  )
}

interface PeopleProps {
  people: readonly KnownPerson[]
  onPick: (person: KnownPerson) => void
}

function People({ people, onPick }: PeopleProps) {
  const growing = useGrowingList(people, people)
  return (
    <div className="qv-doc-people">
      <List>
        {growing.items.map((person, index) => (
          <Row
            key={person.id ?? `${index} ${person.email}`}
            title={person.name || '(no name)'}
            note={person.email || person.address}
            onOpen={() => onPick(person)}
          />
        ))}
      </List>
      <ListEnd list={growing} />
    </div>
  )
}

function CrmSearch(
  props: Pick<RecipientSourcesProps, 'companyId' | 'words'> & Pick<PeopleProps, 'onPick'>,
) {
  const { companyId, words, onPick } = props
  const [text, setText] = useState('')
  const [asked, setAsked] = useState<string | null>(null)
  const found = useLoad(
    ['crm contacts', companyId, asked],
    (signal) => searchCrm(companyId, asked ?? '', signal),
    { when: asked !== null, keepOld: true },
  )
  const { contacts = [], provider } = found.data ?? {}
  const search = () => {
    if (asked === text) void found.reload()
    else setAsked(text)
  }
  return (
    <>
      <div className="qv-doc-search">
        <TextField
          label="Search CRM contacts"
          hideLabel
          placeholder="Search CRM contacts…"
          field="crmQuery"
          value={text}
          onChange={setText}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return
            event.preventDefault()
            search()
          }}
        />
        <Button busy={asked !== null && found.refreshing} onClick={search}>
          Search
        </Button>
      </div>
      {asked === null ? (
        <Hint>{words.beforeSearch}</Hint>
      ) : (
        <ListStates
          load={found}
          count={contacts.length}
          empty={{ title: provider ? `No matches in ${provider}.` : words.beforeSearch }}
        >
          <People people={contacts} onPick={onPick} />
        </ListStates>
      )}
      {provider && <Hint>via {provider}</Hint>}
    </>
  )
}
