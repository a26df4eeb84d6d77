/*
 * Turns a workspace's configuration and the open view into table columns. The name column is
 * always there, while status, person and date are added only if the view has a heading for them,
 * in this fixed order. Cells get their texts from the configuration when they are rendered, so the
 * same record can show different texts in another view.
 */
import type { Column } from '../../../kit/ui/index.ts'
import type { WorkspaceView } from './views.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'
import { getRecordName, type WorkspaceRecord } from './records.ts'
import { FileIcon } from './FileIcon.tsx'
import { OptionalValue, OptionalStatus } from './OptionalValue.tsx'

/** Returns the columns of the open view, such as status, person, and date. */
export function getRecordColumns(
  config: WorkspaceConfig,
  view: WorkspaceView,
): Column<WorkspaceRecord>[] {
  const headings = config.getColumnHeadings(view)
  const getRowTexts = (record: WorkspaceRecord) => config.getRowTexts(record, view)
  const columns: Column<WorkspaceRecord>[] = [
    {
      name: config.getNameHeading(view),
      cell: (record) => (
        <span className="qv-workspace-name">
          {config.hasFileIcons && <FileIcon record={record} />}
          {getRecordName(record)}
        </span>
      ),
      note: (record) => {
        const { note } = getRowTexts(record)
        // An empty note is returned as it is, so no empty `small` element is created.
        return note && <small className="qv-workspace-note">{note}</small>
      },
    },
  ]
  // A missing or empty heading leaves out the whole column, even if records have a status.
  if (headings.status)
    columns.push({
      name: headings.status,
      cell: (record) => <OptionalStatus value={getRowTexts(record).status} />,
    })
  if (headings.person)
    columns.push({
      name: headings.person,
      cell: (record) => {
        const { person, personNote } = getRowTexts(record)
        return (
          <span className="qv-workspace-person">
            <OptionalValue value={person} />
            {personNote && <small className="qv-workspace-note">{personNote}</small>}
          </span>
        )
      },
    })
  if (headings.date)
    columns.push({
      name: headings.date,
      cell: (record) => <OptionalValue value={getRowTexts(record).date} />,
    })
  return columns
}
