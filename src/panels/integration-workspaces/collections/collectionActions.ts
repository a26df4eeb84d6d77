import { formatLocalIsoDate } from '../../../lib/time.ts'
import type { ActionForm } from '../workspace/actionForm.ts'
import type { WorkspaceView } from '../workspace/views.ts'
import { ASK_FOR_HELP, type RecordAction } from '../workspace/workspaceConfig.ts'
import { formatValue, getRecordName, type WorkspaceRecord } from '../workspace/records.ts'
import { getLocationLabel, type CollectionService } from './services.ts'

/** Returns the buttons in the details of a record. */
export function getRecordActions(
  service: CollectionService,
  record: WorkspaceRecord,
  view: WorkspaceView,
): RecordAction[] {
  if (view.isSample) return [ASK_FOR_HELP]
  const browseAction = service.getBrowseAction(record, view.descriptor)
  const canRead = !record.folder && !record.shared_view && view.type !== 'branches'
  return [
    ...(browseAction ? [browseAction] : []),
    ...(canRead ? [{ label: 'Read details', read: 'details' } as const] : []),
    ...(service.getChangeActions?.(record, view) ?? []),
    ASK_FOR_HELP,
  ]
}

/** Returns the form that creates a record in the open view, or null if that isn't possible. */
export function getCreateForm(service: CollectionService, view: WorkspaceView): ActionForm | null {
  const { descriptor } = view
  const form = service.createForms?.[view.type]
  if (!form || !view.snapshot || view.isSample) return null
  return {
    ...form,
    target: view.name || getLocationLabel(descriptor),
    fixedArguments: service.getLocationArguments?.(descriptor) ?? {},
    values: {
      ...Object.fromEntries(form.fields.map(({ name }) => [name, ''])),
      ...(form.todayField && { [form.todayField]: formatLocalIsoDate(new Date()) }),
    },
  }
}

/**
 * Formats an argument of an action for the user's review. Replaces the ID of a folder, project,
 * company, or file with its name, if the saved data contains it.
 */
export const formatArgumentValue = (name: string, value: unknown, view: WorkspaceView): string =>
  findNameOfArgument(name, value, view) || formatValue(value)

function findNameOfArgument(name: string, value: unknown, view: WorkspaceView) {
  const { snapshot, descriptor } = view
  // Compare as text, because the same ID can be a number in one place and a string in another.
  const isSameId = (otherId: unknown) => formatValue(otherId) === formatValue(value)
  const findRecordName = () => {
    const file = snapshot?.records.find(({ id }) => isSameId(id))
    return file && getRecordName(file)
  }
  switch (name) {
    case 'project_id':
      return isSameId(descriptor['project_id']) ? view.name : undefined
    case 'company_id':
      // The saved view with a company's projects is named after the company.
      return snapshot?.available_views.find(
        ({ descriptor: other }) => other?.view === 'projects' && isSameId(other['company_id']),
      )?.label
    case 'parent_folder_id':
      return (isSameId(descriptor['folder_id']) && view.name) || findRecordName()
    case 'file_id':
    case 'destination_id':
      return findRecordName()
    default:
      return undefined
  }
}
