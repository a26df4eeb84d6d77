/*
 * Lists a person's relationships, then dates, then facts, each as a row or as an open editor. The
 * row components for the three kinds only prepare texts and extra buttons, and `EntryRow` lays
 * them out and adds the edit and delete actions. Edit passes the entry's kind and id to
 * `people.edit`. `Entries` reads the open editor from `people.view` and replaces the entry that
 * matches it. The editors for the person and for merging appear above the list.
 */
import type { ReactNode } from 'react'
import { useStore } from '../../../kit/data/index.ts'
import { Badge, Button, Hint, List, RecordActions, Row } from '../../../kit/ui/index.ts'
import { formatDay } from '../../../lib/time.ts'
import {
  DateEditor,
  FactEditor,
  MergeEditor,
  PersonEditor,
  RelationshipEditor,
} from './editors.tsx'
import {
  countEntries,
  factSourceLabel,
  spaced,
  type DateEntry,
  type FactEntry,
  type MyFactsPerson,
  type RelationshipEntry,
} from './people.ts'
import type { MyFactsEditorState, People } from './usePeople.ts'

interface EntriesProps {
  person: MyFactsPerson
  people: People
  /**
   * Only needed by `MergeEditor`, which gets it in addition to the shared props.
   */
  all: readonly MyFactsPerson[]
}

/**
 * Everything that is known about a person. An entry that is being edited is replaced by its editor.
 */
export function Entries({ person, people, all }: EntriesProps) {
  const { subject_id: personId, relationships, dates, facts } = person
  // Gives null if the open editor belongs to another person, so the checks below can't match an
  // entry here.
  const editor = useStore(people.view, (view) =>
    view.editor?.personId === personId ? view.editor : null,
  )
  // The id alone isn't enough: the `person` and `merge` editors both use the person's id, and only
  // the kind tells them apart.
  const isEdited = (kind: MyFactsEditorState['kind'], id: MyFactsEditorState['id']) =>
    editor?.kind === kind && editor.id === id
  const shared = { person, people }
  return (
    <div id={`person-${personId}-entries`} className="qv-profile-entries">
      {isEdited('person', personId) && <PersonEditor {...shared} />}
      {isEdited('merge', personId) && <MergeEditor {...shared} all={all} />}
      {countEntries(person) === 0 && (
        <Hint>No active facts or dates are attached to this person.</Hint>
      )}
      <List>
        {relationships.map((entry) =>
          isEdited('relationship', entry.id) ? (
            <li key={`relationship ${entry.id}`}>
              <RelationshipEditor {...shared} entry={entry} />
            </li>
          ) : (
            <RelationshipRow key={`relationship ${entry.id}`} {...shared} entry={entry} />
          ),
        )}
        {dates.map((entry) =>
          isEdited('date', entry.id) ? (
            <li key={`date ${entry.id}`}>
              <DateEditor {...shared} entry={entry} />
            </li>
          ) : (
            <DateRow key={`date ${entry.id}`} {...shared} entry={entry} />
          ),
        )}
        {facts.map((entry) =>
          isEdited('fact', entry.id) ? (
            <li key={`fact ${entry.id}`}>
              <FactEditor {...shared} entry={entry} />
            </li>
          ) : (
            <FactRow key={`fact ${entry.id}`} {...shared} entry={entry} />
          ),
        )}
      </List>
    </div>
  )
}

interface EntryRowProps<Entry> {
  person: MyFactsPerson
  people: People
  entry: Entry
}

/**
 * Uses the attribute key as the title if the relationship has no text. The name of the other
 * person is left out if it is empty.
 */
const RelationshipRow = (props: EntryRowProps<RelationshipEntry>) => {
  const { entry } = props
  const { relationship, attribute_key, anchor_subject_name: other, mention_count: count } = entry
  return (
    <EntryRow
      {...props}
      kind="relationship"
      badge="Relationship"
      name={relationship || spaced(attribute_key)}
      title={
        <>
          <strong>{relationship || spaced(attribute_key)}</strong>
          {other && ` to ${other}`}
        </>
      }
      more={confirmed(count)}
    >
      {entry.legacy_relationship && <span>Legacy format · edit to convert safely</span>}
      {entry.details && <span>{entry.details}</span>}
    </EntryRow>
  )
}

/**
 * Shows either the active reminder or a button to add one, never both.
 */
const DateRow = (props: EntryRowProps<DateEntry>) => {
  const { entry, people } = props
  const { id, date_type, the_date, recurs_annually, label, reminder } = entry
  // Only the first ten characters are formatted, which is the day in an ISO time:
  // `2030-05-01T00:00:00` becomes `2030-05-01`. If `formatDay` returns an empty result, the stored
  // text is shown unchanged.
  const written = formatDay(the_date.slice(0, 10)) || the_date
  // An active reminder with offset 3 and unit `days` reads "reminder 3 days before". Offset 0
  // reads "reminder on the day".
  return (
    <EntryRow
      {...props}
      kind="date"
      badge={spaced(date_type)}
      name={`${spaced(date_type)}, ${written}`}
      title={`${written}${recurs_annually ? ' · yearly' : ''}`}
      more={
        reminder.active &&
        (reminder.offset_value > 0
          ? ` · reminder ${reminder.offset_value} ${reminder.offset_unit} before`
          : ' · reminder on the day')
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
    </EntryRow>
  )
}

/**
 * The title shows `display_value` as it is, while the category and the attribute key go through
 * `spaced` first.
 */
const FactRow = (props: EntryRowProps<FactEntry>) => {
  const { category, attribute_key, display_value, mention_count: count } = props.entry
  return (
    <EntryRow
      {...props}
      kind="fact"
      badge={spaced(category)}
      name={spaced(attribute_key)}
      title={
        <>
          <strong>{spaced(attribute_key)}:</strong> {display_value}
        </>
      }
      more={confirmed(count)}
    />
  )
}

/**
 * A count of 1 gives `false`, which React renders as nothing. A count of 3 gives " · confirmed 3
 * times".
 */
const confirmed = (count: number) => count > 1 && ` · confirmed ${count} times`

interface WordsProps extends EntryRowProps<RelationshipEntry | DateEntry | FactEntry> {
  kind: 'relationship' | 'date' | 'fact'
  badge: string
  /** Name of the entry in the labels of its buttons. */
  name: string
  /**
   * Can contain markup, which is why the plain text for the button labels is passed separately as
   * `name`.
   */
  title: ReactNode
  /** Shown after the source of the entry. */
  more: ReactNode
  /**
   * Placed before the edit and delete actions.
   */
  actions?: ReactNode
  /**
   * Extra lines above the one with the source.
   */
  children?: ReactNode
}

/**
 * `words` collects the parts that are only displayed: `title`, `more`, `actions` and `children`.
 */
function EntryRow({ person, people, entry, kind, badge, name, ...words }: WordsProps) {
  const { id, source, source_thread_id: threadId } = entry
  /** The service stores relationships as facts. */
  const kept = kind === 'date' ? 'date' : 'fact'
  return (
    <Row
      title={
        <>
          <Badge pill tone={kind === 'fact' ? 'neutral' : 'accent'}>
            {badge}
          </Badge>{' '}
          {words.title}
        </>
      }
      note={
        <span className="qv-profile-lines">
          {words.children}
          <small>
            {factSourceLabel(source, threadId)}
            {words.more}
          </small>
        </span>
      }
      actions={
        <>
          {words.actions}
          <RecordActions
            name={name}
            actions={[
              {
                icon: 'edit',
                label: `Edit ${name}`,
                title: 'Edit',
                // Passes `kind` and not `kept`, because a relationship has its own editor even
                // though it is stored as a fact.
                onSelect: () => people.edit({ kind, id, personId: person.subject_id }),
              },
              {
                icon: 'delete',
                label: `Delete ${name}`,
                title: 'Delete',
                tone: 'danger',
                busy: people.action.isBusy(`delete ${kept} ${id}`),
                disabled: people.isWriting,
                // A relationship with id 7 is deleted as fact 7. The busy check above is built
                // from the same two values, giving `delete fact 7`, so they have to change
                // together.
                onSelect: () => people.deleteEntry(kept, id, name),
              },
            ]}
          />
        </>
      }
    />
  )
}
