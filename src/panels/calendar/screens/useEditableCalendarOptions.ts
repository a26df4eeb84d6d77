import { useProjectLabelFormatter } from '../../../kit/data/index.ts'
import { getEditableCalendars, type CalendarWorkspace } from '../calendarRecords.ts'

/**
 * Options of a select field for the Quorvin calendars that the user can edit. With a project's id,
 * only the calendars of this project.
 */
export function useEditableCalendarOptions(
  workspace: CalendarWorkspace | undefined,
  projectId: number | null = null,
) {
  const calendars = workspace ? getEditableCalendars(workspace, projectId) : []
  const getLabel = useProjectLabelFormatter(calendars)
  return calendars.map(({ id, name, project_id }) => ({
    value: id,
    // If several calendars have the same name, `getLabel` adds the company of their project.
    label: `QV Cal: ${getLabel({ id: project_id, name })}`,
  }))
}
