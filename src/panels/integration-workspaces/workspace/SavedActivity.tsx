import type { Loaded } from '../../../kit/data/index.ts'
import { List, ListStates, Row, Section } from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { checkedTime } from './dates.ts'
import { nameOf as plainName, type ActivityEntry, type WorkspaceRecord } from './records.ts'

interface SavedActivityProps {
  load: Loaded<ActivityEntry[]>
  /** What follows the time: "3 records". */
  titleOf?: ((entry: ActivityEntry) => string) | undefined
  noteOf?: ((record: WorkspaceRecord) => string) | undefined
  /** How people call a record: by its number, by its name. */
  nameOf?: ((record: WorkspaceRecord) => string) | undefined
}

const countRecords = ({ summary }: ActivityEntry) => plural(summary.records.length, 'record')
const stateOf = ({ status, assignee }: WorkspaceRecord) =>
  [status, assignee].filter(Boolean).join(' · ')

/** What has changed between the checks, as long as it is kept. */
export const SavedActivity = (props: SavedActivityProps) => {
  const { load, titleOf = countRecords, noteOf = stateOf, nameOf = plainName } = props
  return (
    <>
      <h3>Saved activity</h3>
      <ListStates
        load={load}
        count={load.data?.length}
        empty={{ icon: 'clock', title: 'No retained changes yet.' }}
      >
        {load.data?.map((entry) => (
          <Section
            key={`${entry.scope} ${entry.observed_at}`}
            title={`${checkedTime(entry.observed_at)} · ${titleOf(entry)}`}
          >
            <List>
              {entry.summary.records.map((record) => (
                <Row key={record.id} title={nameOf(record)} note={noteOf(record)} />
              ))}
            </List>
            {entry.summary.coverage && <small>{entry.summary.coverage}</small>}
          </Section>
        ))}
      </ListStates>
    </>
  )
}
