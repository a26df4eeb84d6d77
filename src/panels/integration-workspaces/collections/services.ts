/*
 * Holds what differs between OneDrive, GitHub and Procore as one plain object for each, so that
 * shared workspace code can treat them alike. The open location travels through it as a
 * descriptor: tabs and browse buttons take the current descriptor or a record and return the
 * descriptor to open next, keeping only the keys that still apply there. Change buttons and
 * creation forms are returned as data, and nothing here sends a request.
 */
import type { ActionField, ActionForm } from '../workspace/actionForm.ts'
import type { WorkspaceView } from '../workspace/views.ts'
import type { ColumnHeadings, RecordAction, WorkspaceConfig } from '../workspace/workspaceConfig.ts'
import {
  readDescriptorAsTexts,
  getRecordName,
  type Descriptor,
  type WorkspaceRecord,
} from '../workspace/records.ts'

/**
 * `COLLECTION_SERVICES` is a `Record` over this union, so adding a provider here fails type
 * checking until it has a service too.
 */
export type CollectionProvider = 'onedrive' | 'github' | 'procore'

/**
 * Everything that is specific to OneDrive, GitHub or Procore. `current` is the descriptor of the open
 * view, and its field `view` is the type of that view, such as "files" or "issues".
 */
export interface CollectionService {
  title: string
  note: string
  websiteUrl: string
  searchPlaceholder: string
  /** Last sentences of the help. */
  changesHelp: string
  hasDueFilter?: boolean
  hasFileIcons?: boolean
  /** Type of the view at the top level, which opens first. */
  topLevelType: string
  /**
   * Takes the whole view instead of its type, because the tabs depend on the location, such as
   * whether a repository or project is open.
   */
  getTabViewTypes: (openView: WorkspaceView) => readonly string[]
  /** Returns what a tab opens, for example another tab of the same project or repository. */
  getTabDescriptor: (viewType: string, current: Descriptor) => Descriptor
  /** Heading of the column with the names. By default, it depends on the type of the view. */
  nameHeading?: string
  getColumnHeadings: (viewType: string) => ColumnHeadings
  /** Returns the button that opens the content of a record, such as a folder or a project. */
  getBrowseAction: (record: WorkspaceRecord, current: Descriptor) => RecordAction | null
  /** Returns the buttons that change a record. */
  getChangeActions?: (record: WorkspaceRecord, view: WorkspaceView) => RecordAction[]
  /** Forms for creating records, by the type of the view. */
  createForms?: Record<string, CreateForm>
  /** Returns the arguments that say where a record is created. */
  getLocationArguments?: (current: Descriptor) => Record<string, unknown>
  getAssistantPrompt?: (record: WorkspaceRecord | undefined) => string
  getSelection?: WorkspaceConfig['getSelection']
}

/**
 * Whoever opens such a form has to add `target` and `values`, since neither is known until then.
 */
type CreateForm = Omit<ActionForm, 'target' | 'values'>

export const VIEW_TYPE_LABELS: Record<string, string> = {
  repositories: 'Repositories',
  branches: 'Branches',
  files: 'Files',
  commits: 'Recent changes',
  issues: 'Issues',
  pulls: 'Pull requests',
  companies: 'Companies',
  projects: 'Projects',
  rfis: 'RFIs',
  submittals: 'Submittals',
  punch: 'Punch list',
  drawings: 'Drawings',
  logs: 'Daily logs',
  documents: 'Documents',
  recent: 'Recently updated',
  shared: 'Shared with me',
}

/**
 * `company_id`, `project_id` and `parent_folder_id` aren't fields of any form here. They come from
 * `getLocationArguments`, and have labels so that they can be described to the user as well.
 */
const FIELD_LABELS: Record<string, string> = {
  name: 'Name',
  new_name: 'New name',
  destination_id: 'Destination folder ID',
  subject: 'Subject',
  question: 'Question',
  description: 'Description',
  date: 'Date',
  notes: 'Notes',
  company_id: 'Company',
  project_id: 'Project',
  parent_folder_id: 'Parent folder',
  file_id: 'File',
}

/**
 * A type without a label is displayed as it is, so a new view still gets a name.
 */
export const getViewTypeLabel = (viewType: string) => VIEW_TYPE_LABELS[viewType] ?? viewType
export const getFieldLabel = (name: string) => FIELD_LABELS[name] ?? name

/** Returns a label for a view and its location, such as "maya/roof-planner · main · Files". */
export function getLocationLabel(descriptor: Descriptor): string {
  // A project hides its company: company 77 with project 501 in the view "rfis" gives "Project 501
  // · RFIs". Missing parts are filtered out below, so they leave no stray separators.
  const { owner, repo, project_id, company_id, branch, path, folder_id } =
    readDescriptorAsTexts(descriptor)
  return [
    owner && repo && `${owner}/${repo}`,
    project_id ? `Project ${project_id}` : company_id && `Company ${company_id}`,
    branch,
    path,
    folder_id && `Folder ${folder_id}`,
    getViewTypeLabel(descriptor.view),
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * Has to be declared above the services, because their `createForms` call it while the module
 * loads. The overrides come last and can therefore replace the label too.
 */
const createActionField = (name: string, overrides: Partial<ActionField> = {}): ActionField => ({
  name,
  label: getFieldLabel(name),
  ...overrides,
})

const ONEDRIVE: CollectionService = {
  title: 'OneDrive',
  note: 'Folders, files and recent activity',
  websiteUrl: 'https://onedrive.live.com/',
  searchPlaceholder: 'File or folder name…',
  changesHelp: 'Changes have a review step before submission.',
  hasFileIcons: true,

  topLevelType: 'files',
  getTabViewTypes: () => ['files', 'recent', 'shared'],
  // Drops `folder_id`, so a tab opens its top level even if the user is inside a folder.
  getTabDescriptor: (viewType) => ({ view: viewType }),
  nameHeading: 'File / folder',
  getColumnHeadings: () => ({ status: 'Sharing', person: 'Updated by' }),

  // Shared items get no button even if they are folders. The record's own ID becomes the
  // `folder_id` of the next view.
  getBrowseAction: ({ id, folder, shared_view }) =>
    folder && !shared_view ? { label: 'Browse', browse: { view: 'files', folder_id: id } } : null,
  // Shared items can't be changed from here. The two helpers are constants declared further down,
  // which works because this function runs only after the module has loaded.
  getChangeActions: (record, view) =>
    record.shared_view ? [] : [createRenameAction(record), createMoveAction(record, view)],
  createForms: {
    files: { action: 'folder', label: 'New folder', fields: [createActionField('name')] },
  },
  // At the top level there is no folder ID, so the argument is left out instead of being sent
  // without a value.
  getLocationArguments: ({ folder_id }) => (folder_id ? { parent_folder_id: folder_id } : {}),

  getAssistantPrompt: (record) =>
    record
      ? `Help me with “${getOneDriveItemName(record)}” in OneDrive. Use its saved details and tell me when they were checked. Ask before making changes.`
      : 'Summarize what needs attention in this OneDrive view. Include the date and coverage.',
  // Without a record, the selection still tells which view and account are open.
  getSelection: (view, record) => ({
    name: record ? getOneDriveItemName(record) : '',
    id: record?.id ?? '',
    scope: view.id,
    connection: view.accountId,
  }),
}

/**
 * A name equal to the ID counts as missing, so the user doesn't see a bare ID: `{ id: 'a1', name:
 * 'a1' }` gives "Unnamed OneDrive item".
 */
const getOneDriveItemName = ({ id, name }: WorkspaceRecord) =>
  name && name !== id ? name : 'Unnamed OneDrive item'

/**
 * The form starts with the current name for the user to edit. The ID is sent through
 * `fixedArguments`, so `values` has no entry for the fixed field.
 */
const createRenameAction = (record: WorkspaceRecord): RecordAction => ({
  label: 'Rename',
  form: {
    action: 'rename',
    label: 'Rename',
    target: getRecordName(record),
    fields: [createActionField('file_id', { type: 'fixed' }), createActionField('new_name')],
    values: { new_name: record.name },
    fixedArguments: { file_id: record.id },
  },
})

const createMoveAction = (record: WorkspaceRecord, { snapshot }: WorkspaceView): RecordAction => ({
  label: 'Move',
  form: {
    action: 'move',
    label: 'Move',
    target: getRecordName(record),
    fields: [
      createActionField('file_id', { type: 'fixed' }),
      createActionField('destination_id', {
        emptyLabel: 'Choose a folder',
        help: 'Choose a folder from the current saved list. For another destination, ask QV to move the file or use OneDrive. QV verifies the selected destination before moving.',
        // Offers only folders of the loaded snapshot, without shared ones and without the moved
        // item, as a folder can't go into itself. With folders 5 and 6 and file 7 in the list,
        // moving 5 offers just 6. Without a snapshot, the menu is empty.
        options: () =>
          (snapshot?.records ?? [])
            .filter((other) => other.folder && !other.shared_view && other.id !== record.id)
            .map((folder) => ({ value: String(folder.id), label: getRecordName(folder) })),
      }),
    ],
    values: { destination_id: '' },
    fixedArguments: { file_id: record.id },
  },
})

const GITHUB: CollectionService = {
  title: 'GitHub',
  note: 'Repositories, code and recent activity',
  websiteUrl: 'https://github.com/',
  searchPlaceholder: 'Name, issue, author…',
  changesHelp: 'GitHub browsing is read-only here. Use GitHub for code changes and write actions.',
  hasFileIcons: true,

  topLevelType: 'repositories',
  // `repo` decides the level: `{ view: 'files', owner: 'maya', repo: 'site' }` gets the five
  // repository tabs, and a descriptor without `repo` only the list of repositories.
  getTabViewTypes: ({ descriptor }) =>
    descriptor['repo'] ? ['files', 'branches', 'commits', 'issues', 'pulls'] : ['repositories'],
  getTabDescriptor(viewType, current) {
    // Going back to the list must forget the owner, repository, branch and path.
    if (viewType === 'repositories') return { view: viewType }
    if (viewType === 'files') return { ...current, view: viewType }
    // Only the "Files" tab keeps the path of the opened folder.
    const { path: _, ...repository } = current
    return { ...repository, view: viewType }
  },
  getColumnHeadings: (viewType) => GITHUB_COLUMNS[viewType] ?? { status: 'Status' },

  getBrowseAction({ owner, repo, default_branch, branch, path, folder }, current) {
    // The record names its own repository, so nothing is copied from `current`. Browsing starts on
    // the default branch.
    if (current.view === 'repositories')
      return { label: 'Browse', browse: { view: 'files', owner, repo, branch: default_branch } }
    // `path` has to follow the spread to replace the current one, since that folder may not exist
    // on the other branch.
    if (current.view === 'branches')
      return { label: 'Browse', browse: { ...current, view: 'files', branch, path: '' } }
    return folder ? { label: 'Browse', browse: { ...current, view: 'files', path } } : null
  },
}

const GITHUB_COLUMNS: Record<string, ColumnHeadings> = {
  repositories: { status: 'Visibility', person: 'Owner' },
  files: { status: 'Type' },
  branches: { status: 'Status' },
  commits: { status: 'Status', person: 'Author' },
  issues: { status: 'Status', person: 'Assignee / author' },
  pulls: { status: 'Status', person: 'Assignee / author' },
}

const PROCORE: CollectionService = {
  title: 'Procore',
  note: 'Projects, field work and documents',
  websiteUrl: 'https://www.procore.com/',
  searchPlaceholder: 'Name, number, assignee…',
  changesHelp: 'Changes have a review step before submission.',
  hasDueFilter: true,

  topLevelType: 'companies',
  // Sample views show the project tabs even though they may have no `project_id`.
  getTabViewTypes: ({ descriptor, isSample }) =>
    isSample || descriptor['project_id']
      ? ['rfis', 'submittals', 'punch', 'drawings', 'logs', 'documents']
      : ['companies', 'projects'],
  // Company and project IDs move along: from the RFIs of project 9, the tab "submittals" opens the
  // submittals of project 9.
  getTabDescriptor: (viewType, current) =>
    viewType === 'companies' ? { view: viewType } : { ...current, view: viewType },
  getColumnHeadings(viewType) {
    if (viewType === 'companies') return {}
    if (viewType === 'projects') return { status: 'Status' }
    return { status: 'Status', person: 'Assignee / responsible' }
  },

  // Leads down two levels, and `id` means something else on each. Company 4 opens `{ view:
  // 'projects', company_id: 4 }`. Its project 9 then opens `{ view: 'rfis', company_id: 4,
  // project_id: 9 }`, where the company comes from the open view, not from the record.
  getBrowseAction({ id }, { view: viewType, company_id }) {
    if (viewType === 'companies')
      return { label: 'View projects', browse: { view: 'projects', company_id: id } }
    if (viewType === 'projects')
      return { label: 'View project', browse: { view: 'rfis', company_id, project_id: id } }
    return null
  },
  createForms: {
    rfis: {
      action: 'rfi',
      label: 'New RFI',
      fields: [createActionField('subject'), createActionField('question', { type: 'area' })],
    },
    punch: {
      action: 'punch',
      label: 'New punch item',
      fields: [createActionField('name'), createActionField('description', { type: 'area' })],
    },
    logs: {
      action: 'log',
      label: 'Add daily log',
      fields: [
        createActionField('date', { type: 'date' }),
        createActionField('notes', { type: 'area' }),
      ],
      todayField: 'date',
    },
  },
  // Unlike in OneDrive, both keys are in the result even if the descriptor lacks them.
  getLocationArguments: ({ company_id = '', project_id = '' }) => ({ company_id, project_id }),
}

export const COLLECTION_SERVICES: Record<CollectionProvider, CollectionService> = {
  onedrive: ONEDRIVE,
  github: GITHUB,
  procore: PROCORE,
}
