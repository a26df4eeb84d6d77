/*
 * Renders what is shown below an expanded person: the editor for the person or for a merge if one
 * is open, then relationships, dates and facts in one list. The `editor` state in the view store
 * decides which entry is swapped for its editor, and the Edit button of a row calls `people.edit`
 * with the kind and ids that are compared here. The row components only turn their kind of entry
 * into texts. `PersonEntryRow` does the layout for them and adds the source and the buttons for
 * editing and deleting.
 */
import type { ReactNode } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { Badge, Button, HintText, List, RecordActions, Row } from '../../../kit/ui/index.ts'
import { formatDate } from '../../../lib/time.ts'
import { PersonEditor } from './PersonEditor.tsx'
import { PersonDateEditor, PersonFactEditor, RelationshipEditor } from './entryEditors.tsx'
import { MergePersonEditor } from './MergePersonEditor.tsx'
import {
  countPersonEntries,
  factSourceLabel,
  replaceUnderscoresWithSpaces,
  type DateEntry,
  type FactEntry,
  type MyFactsPerson,
  type RelationshipEntry,
} from './people.ts'
import type { MyFactsEditorState, People } from './usePeopleKnownToAssistant.ts'

interface EntriesProps {
  person: MyFactsPerson
  people: People
  allPeople: readonly MyFactsPerson[]
}

/** List of all entries about a person. While an entry is being edited, its editor replaces it. */
export function PersonEntries({ person, people, allPeople }: EntriesProps) {
  const { subject_id: personId, relationships, dates, facts } = person
  // Null unless the open editor belongs to this person, so every check below fails while someone
  // else is being edited.
  const editor = useStore(people.viewStore, (view) =>
    view.editor?.personId === personId ? view.editor : null,
  )
  // An id alone doesn't identify what is being edited, so the kind must match too. With an editor
  // for { kind: 'date', id: 7 }, the date 7 is replaced but a fact 7 stays a row. Without an
  // editor, `editor?.kind` is undefined and nothing matches.
  const isBeingEdited = (kind: MyFactsEditorState['kind'], id: MyFactsEditorState['id']) =>
    editor?.kind === kind && editor.id === id
  const sharedProps = { person, people }
  return (
    <div id={`person-${personId}-entries`} className="qv-profile-entries">
      {isBeingEdited('person', personId) && <PersonEditor {...sharedProps} />}
      {isBeingEdited('merge', personId) && (
        <MergePersonEditor {...sharedProps} allPeople={allPeople} />
      )}
      {countPersonEntries(person) === 0 && (
        <HintText>No active facts or dates are attached to this person.</HintText>
      )}
      <List>
        {relationships.map((entry) =>
          isBeingEdited('relationship', entry.id) ? (
            <li key={`relationship ${entry.id}`}>
              <RelationshipEditor {...sharedProps} entry={entry} />
            </li>
          ) : (
            <RelationshipRow key={`relationship ${entry.id}`} {...sharedProps} entry={entry} />
          ),
        )}
        {dates.map((entry) =>
          isBeingEdited('date', entry.id) ? (
            <li key={`date ${entry.id}`}>
              <PersonDateEditor {...sharedProps} entry={entry} />
            </li>
          ) : (
            <DateRow key={`date ${entry.id}`} {...sharedProps} entry={entry} />
          ),
        )}
        {facts.map((entry) =>
          isBeingEdited('fact', entry.id) ? (
            <li key={`fact ${entry.id}`}>
              <PersonFactEditor {...sharedProps} entry={entry} />
            </li>
          ) : (
            <FactRow key={`fact ${entry.id}`} {...sharedProps} entry={entry} />
          ),
        )}
      </List>
    </div>
  )
}

/**
 * `Entry` is the type of one kind of entry, which lets each row component read the fields that
 * only its kind has.
 */
interface EntryRowProps<Entry> {
  person: MyFactsPerson
  people: People
  entry: Entry
}

const RelationshipRow = (props: EntryRowProps<RelationshipEntry>) => {
  const { entry } = props
  const {
    relationship,
    attribute_key,
    anchor_subject_name: relatedName,
    mention_count: count,
  } = entry
  // An empty `relationship` falls back to the attribute key. The result is used both as the
  // visible title and in the labels of the buttons.
  const relationshipName = relationship || replaceUnderscoresWithSpaces(attribute_key)
  return (
    <PersonEntryRow
      {...props}
      kind="relationship"
      badge="Relationship"
      name={relationshipName}
      title={
        <>
          <strong>{relationshipName}</strong>
          {relatedName && ` to ${relatedName}`}
        </>
      }
      extraInfo={formatConfirmationCount(count)}
    >
      {entry.legacy_relationship && <span>Legacy format · edit to convert safely</span>}
      {entry.details && <span>{entry.details}</span>}
    </PersonEntryRow>
  )
}

/**
 * The row shows either the active reminder or a button that requests one, never both. An active
 * reminder with the offset 3 and the unit "days" reads "reminder 3 days before", and one with the
 * offset 0 reads "same-day reminder".
 */
const DateRow = (props: EntryRowProps<DateEntry>) => {
  const { entry, people } = props
  const { id, date_type, the_date, recurs_annually, label, reminder } = entry
  // Only the first ten characters are formatted, so "2024-05-17T00:00:00" is passed on as
  // "2024-05-17". If formatting yields nothing, the stored text is shown uncut rather than an
  // empty title.
  const formattedDate = formatDate(the_date.slice(0, 10)) || the_date
  return (
    <PersonEntryRow
      {...props}
      kind="date"
      badge={replaceUnderscoresWithSpaces(date_type)}
      name={`${replaceUnderscoresWithSpaces(date_type)}, ${formattedDate}`}
      title={`${formattedDate}${recurs_annually ? ' · yearly' : ''}`}
      extraInfo={
        reminder.active &&
        (reminder.offset_value > 0
          ? `reminder ${reminder.offset_value} ${reminder.offset_unit} before`
          : 'same-day reminder')
      }
      actions={
        !reminder.active && (
          <Button
            tone="quiet"
            size="small"
            disabled={people.isWriting}
            onClick={() => people.remind(id)}
          >
            Remind me
          </Button>
        )
      }
    >
      {label && <span>{label}</span>}
    </PersonEntryRow>
  )
}

/**
 * Shows `display_value`, whereas the editor of a fact works on its raw `value`.
 */
const FactRow = (props: EntryRowProps<FactEntry>) => {
  const { category, attribute_key, display_value, mention_count: count } = props.entry
  return (
    <PersonEntryRow
      {...props}
      kind="fact"
      badge={replaceUnderscoresWithSpaces(category)}
      name={replaceUnderscoresWithSpaces(attribute_key)}
      title={
        <>
          <strong>{replaceUnderscoresWithSpaces(attribute_key)}:</strong> {display_value}
        </>
      }
      extraInfo={formatConfirmationCount(count)}
    />
  )
}

/**
 * A count of 3 gives "confirmed 3 times". For 1 or less the result is false, which
 * `PersonEntryRow` takes as having nothing to add.
 */
const formatConfirmationCount = (count: number) => count > 1 && `confirmed ${count} times`

/**
 * The entry can be of any kind here, so its kind is passed separately and the shared row reads
 * only fields that all kinds have.
 */
interface EntryRowContentProps extends EntryRowProps<RelationshipEntry | DateEntry | FactEntry> {
  kind: 'relationship' | 'date' | 'fact'
  badge: string
  /** Name of the entry for the labels of its buttons, such as "Edit birthday". */
  name: string
  title: ReactNode
  /** Shown after the source of the entry. */
  extraInfo: string | false
  /**
   * Extra buttons, placed before those for editing and deleting.
   */
  actions?: ReactNode
  /**
   * Details placed in the note before the source of the entry.
   */
  children?: ReactNode
}

/**
 * Common layout of all entry rows. It distinguishes the kind that the view uses from the kind that
 * the service stores, and the buttons below depend on using the right one.
 */
function PersonEntryRow({
  person,
  people,
  entry,
  kind,
  badge,
  name,
  title,
  extraInfo,
  actions,
  children,
}: EntryRowContentProps) {
  const { id, source, source_thread_id: threadId } = entry
  /** The service stores relationships as facts. */
  const storedKind = kind === 'date' ? 'date' : 'fact'
  return (
    <Row
      title={
        <>
          <Badge pill tone={kind === 'fact' ? 'neutral' : 'accent'}>
            {badge}
          </Badge>{' '}
          {title}
        </>
      }
      note={
        <span className="qv-profile-lines">
          {children}
          <small>
            {factSourceLabel(source, threadId)}
            {extraInfo && ` · ${extraInfo}`}
          </small>
        </span>
      }
      actions={
        <>
          {actions}
          <RecordActions
            name={name}
            actions={[
              {
                icon: 'edit',
                label: `Edit ${name}`,
                title: 'Edit',
                // This needs the view's `kind`, not `storedKind`. `PersonEntries` looks for
                // 'relationship' when it chooses the editor, so a relationship passed as 'fact'
                // would not open its own editor.
                onSelect: () => people.edit({ kind, id, personId: person.subject_id }),
              },
              {
                icon: 'delete',
                label: `Delete ${name}`,
                title: 'Delete',
                tone: 'danger',
                busy: people.action.isBusy(`delete ${storedKind} ${id}`),
                disabled: people.isWriting,
                // Deleting uses the stored kind, as does the key for the busy state above. The
                // relationship 7 is therefore deleted as the fact 7.
                onSelect: () => people.deleteEntry(storedKind, id, name),
              },
            ]}
          />
        </>
      }
    />
  )
}
