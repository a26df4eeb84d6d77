import type { Column } from '../../../kit/ui/index.ts'
import type { WorkspaceConfig, Place } from './workspaceConfig.ts'
import { getRecordName, type WorkspaceRecord } from './records.ts'
import { OptionalValue, OptionalStatus } from './OptionalValue.tsx'

/** Returns the columns that this part of the service has, such as status, person, and date. */
export function getRecordColumns(config: WorkspaceConfig, place: Place): Column<WorkspaceRecord>[] {
  const { status, person, date } = config.getColumns(place)
  const getRowTexts = (record: WorkspaceRecord) => config.getRowTexts(record, place)
  const columns: Column<WorkspaceRecord>[] = [
    {
      name: config.getHeading(place),
      cell: (record) => (
        <span className="qv-workspace-name">
          {config.icon?.(record)}
          {getRecordName(record)}
        </span>
      ),
      note: (record) => {
        const { note } = getRowTexts(record)
        return note && <small className="qv-workspace-note">{note}</small>
      },
    },
  ]
  if (status)
    columns.push({
      name: status,
      cell: (record) => <OptionalStatus value={getRowTexts(record).status} />,
    })
  if (person)
    columns.push({
      name: person,
      cell: (record) => {
        const { person: value, personNote } = getRowTexts(record)
        return (
          <span className="qv-workspace-person">
            <OptionalValue value={value} />
            {personNote && <small className="qv-workspace-note">{personNote}</small>}
          </span>
        )
      },
    })
  if (date)
    columns.push({
      name: date,
      cell: (record) => <OptionalValue value={getRowTexts(record).date} />,
    })
  return columns
}
