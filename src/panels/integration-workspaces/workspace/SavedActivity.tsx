import type { Loaded } from '../../../kit/data/index.ts'
import { List, ListOrStatus, Row, Section } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatDateTimeOrMissing } from './dates.ts'
import { getRecordName, type WorkspaceRecord } from './records.ts'
import type { ActivityEntry } from './requests.ts'

interface SavedActivityProps {
  load: Loaded<ActivityEntry[]>
  /**
   * Returns the title of an activity entry, such as "3 records". It's displayed after the time of
   * the entry.
   */
  getTitle?: ((entry: ActivityEntry) => string) | undefined
  getNote?: ((record: WorkspaceRecord) => string) | undefined
  /** Returns the text that identifies a changed record, for example its name and number. */
  getName?: ((record: WorkspaceRecord) => string) | undefined
}

const formatRecordCount = ({ summary }: ActivityEntry) =>
  formatCountWithNoun(summary.records.length, 'record')
const getStatusAndAssigneeText = ({ status, assignee }: WorkspaceRecord) =>
  [status, assignee].filter(Boolean).join(' · ')

/**
 * Lists recent changes to the records of an external service, grouped by the time at which our
 * service detected them. They are only kept for a limited time.
 */
export const SavedActivity = (props: SavedActivityProps) => {
  const {
    load,
    getTitle = formatRecordCount,
    getNote = getStatusAndAssigneeText,
    getName = getRecordName,
  } = props
  return (
    <>
      <h3>Saved activity</h3>
      <ListOrStatus
        loadState={load}
        count={load.data?.length}
        empty={{ icon: 'clock', title: 'No retained changes yet.' }}
      >
        {load.data?.map((entry) => (
          <Section
            key={`${entry.scope} ${entry.observed_at}`}
            title={`${formatDateTimeOrMissing(entry.observed_at)} · ${getTitle(entry)}`}
          >
            <List>
              {entry.summary.records.map((record) => (
                <Row key={record.id} title={getName(record)} note={getNote(record)} />
              ))}
            </List>
            {entry.summary.coverage && <small>{entry.summary.coverage}</small>}
          </Section>
        ))}
      </ListOrStatus>
    </>
  )
}
