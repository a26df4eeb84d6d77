import { useProjectLabelFormatter } from '../../../kit/data/index.ts'
import { getEditableCalendars, type CalendarWorkspace } from '../calendar.ts'

/**
 * Options of a select field for the Quorvin calendars that the user can edit. With a project's id,
 * only the calendars of this project.
 */
export function useEditableCalendarOptions(
  workspace: CalendarWorkspace | undefined,
  projectId: number | null,
) {
  const calendars = workspace ? getEditableCalendars(workspace, projectId) : []
  const getLabel = useProjectLabelFormatter(calendars.map(toProjectOption))
  return calendars.map((calendar) => ({
    value: calendar.id,
    label: `QV Cal: ${getLabel(toProjectOption(calendar))}`,
  }))
}

/**
 * Calendars with the same name are told apart by the company of their project, so the formatter
 * needs the id of the project.
 */
const toProjectOption = ({ name, project_id }: { name: string; project_id: number | null }) => ({
  id: project_id,
  name,
})
