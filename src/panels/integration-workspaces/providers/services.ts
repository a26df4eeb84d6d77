/*
 * Describes the external services whose saved records are listed in a workspace: their tabs,
 * column headings and the buttons of a record. A view and a record go into `getActions` of a
 * service, which picks buttons by the type of the view or by the record itself. A button carries
 * either a request for the assistant (`ask`), content to load (`read`) or a form to open (`form`).
 * Services share the builders at the end for notes and messages, so the arguments of those forms
 * stay the same everywhere. Nothing here sends a request.
 */
import { MAX_LINE_LENGTH, MAX_TEXT_LENGTH, type ActionForm } from '../workspace/actionForm.ts'
import type { WorkspaceView } from '../workspace/views.ts'
import type { RecordAction } from '../workspace/workspaceConfig.ts'
import { readDescriptorAsTexts, getRecordName, type WorkspaceRecord } from '../workspace/records.ts'

/**
 * Each name is also a key of `LIST_SERVICES`, so a new provider doesn't compile until it has an
 * entry there.
 */
export type ListProvider =
  | 'hubspot'
  | 'zoho'
  | 'jobber'
  | 'google_drive'
  | 'dropbox'
  | 'slack'
  | 'teams'
  | 'confluence'

/** What is specific to one service. Most texts and columns only depend on the `kind`. */
export interface ListService {
  title: string
  websiteUrl: string
  kind: 'files' | 'chat' | 'records'
  /** Types of the fixed views. Each has a tab, and the first one opens by default. */
  viewTypes: readonly [string, ...string[]]
  /** Heading of the column with the owner or author of a record. By default, there is no column. */
  personHeading?: string
  /** Returns the buttons that only this service has. */
  getActions: (record: WorkspaceRecord, view: WorkspaceView) => RecordAction[]
}

const HUBSPOT: ListService = {
  title: 'HubSpot',
  websiteUrl: 'https://app.hubspot.com/',
  kind: 'records',
  viewTypes: ['contacts', 'deals', 'companies', 'tickets'],
  personHeading: 'Owner',
  // The helpers used here are constants declared further down. That works because they are only
  // read when a button list is requested, after the whole module has been evaluated. Calling
  // `getActions` while the module loads would throw.
  getActions(record, { type }) {
    if (type === 'deals') return [createAddNoteAction(record), CHANGE_STAGE]
    // Other views, such as `tickets`, get an empty list.
    return type === 'contacts' || type === 'companies' ? [createAddNoteAction(record)] : []
  },
}

const ZOHO: ListService = {
  title: 'Zoho CRM',
  websiteUrl: 'https://crm.zoho.com/',
  kind: 'records',
  viewTypes: ['contacts', 'leads', 'deals', 'tasks'],
  personHeading: 'Owner',
  // Tasks go to the assistant, deals get a note form plus the stage request, and contacts and
  // leads get the note form alone.
  getActions(record, { type }) {
    if (type === 'tasks')
      return [{ label: 'Complete with QV', ask: 'Help me mark this task complete.' }]
    if (type === 'deals') return [createAddNoteAction(record), CHANGE_STAGE]
    return type === 'contacts' || type === 'leads' ? [createAddNoteAction(record)] : []
  },
}

const JOBBER: ListService = {
  title: 'Jobber',
  websiteUrl: 'https://secure.getjobber.com/',
  kind: 'records',
  viewTypes: ['jobs', 'clients', 'requests', 'quotes', 'invoices'],
  // Only a view of the type `jobs` adds a button. The record isn't needed because the request is
  // the same for every job.
  getActions: (_job, { type }) =>
    type === 'jobs'
      ? [
          {
            label: 'Update with QV',
            ask: 'Help me update or schedule this Jobber job using the available supported actions.',
          },
        ]
      : [],
}

const GOOGLE_DRIVE: ListService = {
  title: 'Google Drive',
  websiteUrl: 'https://drive.google.com/',
  kind: 'files',
  viewTypes: ['files', 'recent', 'shared'],
  personHeading: 'Owner',
  // Files and folders in every view get the same button, so neither the record nor the view is
  // read.
  getActions: () => [
    { label: 'Rename with QV', ask: 'Help me rename this exact Google Drive file or folder.' },
  ],
}

const DROPBOX: ListService = {
  title: 'Dropbox',
  websiteUrl: 'https://www.dropbox.com/home',
  kind: 'files',
  viewTypes: ['files'],
  // The record decides here, not the view: a folder gets no button, because the request is worded
  // for a file.
  getActions: ({ is_folder }) =>
    is_folder
      ? []
      : [
          {
            label: 'Share with QV',
            ask: 'Help me create a shared link for this exact Dropbox file. Confirm the audience and sharing scope first.',
          },
        ],
}

const SLACK: ListService = {
  title: 'Slack',
  websiteUrl: 'https://app.slack.com/',
  kind: 'chat',
  viewTypes: ['channels'],
  personHeading: 'Author',
  // In a list of channels the record is the channel itself, so its name is the target. In a list
  // of messages the record is a message, and the channel has to come from the view.
  getActions(record, { type, name, descriptor }) {
    if (type === 'channels')
      return [{ label: 'Send message', form: createSendMessageForm(record, getRecordName(record)) }]
    if (type !== 'messages') return []
    // The name of the view wins, then the channel id from its descriptor. Without a name and with
    // the `channel_id` "C42", the form shows "Channel C42".
    const channel = name || readDescriptorAsTexts(descriptor)['channel_id'] || ''
    return [
      { label: 'Send to channel', form: createSendMessageForm(record, `Channel ${channel}`) },
      { label: 'Read thread', read: 'thread' },
    ]
  },
}

const TEAMS: ListService = {
  title: 'Teams',
  websiteUrl: 'https://teams.microsoft.com/',
  kind: 'chat',
  viewTypes: ['teams'],
  personHeading: 'Author',
  // `channels` isn't among the fixed tabs above. A view of the fixed type `teams` therefore has no
  // button, and sending starts from a channel record.
  getActions: (record, { type }) =>
    type === 'channels'
      ? [{ label: 'Send message', form: createSendMessageForm(record, getRecordName(record)) }]
      : [],
}

const CONFLUENCE: ListService = {
  title: 'Confluence',
  websiteUrl: 'https://www.atlassian.com/software/confluence',
  kind: 'records',
  viewTypes: ['spaces', 'pages'],
  personHeading: 'Updated by',
  // A space can receive a new page through a form, while an existing page is revised through the
  // assistant.
  getActions(record, { type }) {
    if (type === 'spaces') return [{ label: 'Create page', form: createNewPageForm(record) }]
    if (type !== 'pages') return []
    return [
      {
        label: 'Revise with QV',
        ask: 'Read the current page and help me draft a revision. Show the proposed changes before applying them.',
      },
    ]
  },
}

/**
 * Has to stay below the service constants, because their values are read as soon as this object is
 * created.
 */
export const LIST_SERVICES: Record<ListProvider, ListService> = {
  hubspot: HUBSPOT,
  zoho: ZOHO,
  jobber: JOBBER,
  google_drive: GOOGLE_DRIVE,
  dropbox: DROPBOX,
  slack: SLACK,
  teams: TEAMS,
  confluence: CONFLUENCE,
}

/**
 * Shared by the deals of HubSpot and Zoho. The text doesn't name the deal, so whoever handles the
 * request needs the record along with it.
 */
const CHANGE_STAGE: RecordAction = {
  label: 'Change stage with QV',
  ask: 'Help me change this deal’s stage using its current pipeline choices.',
}

/**
 * Creates a new form for each record. The id is a fixed argument and not a field, so the user sees
 * the name of the record but can't edit which one receives the note.
 */
const createAddNoteAction = (record: WorkspaceRecord): RecordAction => ({
  label: 'Add note',
  form: {
    action: 'note',
    label: 'Add note',
    target: getRecordName(record),
    fields: [{ name: 'content', label: 'Note', type: 'area', maxLength: MAX_TEXT_LENGTH }],
    values: { content: '' },
    fixedArguments: { record_id: record.id },
  },
})

/**
 * `target` is only the text that names the recipient, while `record_id` identifies the record.
 * They can differ: for a Slack message, the target names the channel and the id is that of the
 * message.
 */
const createSendMessageForm = (record: WorkspaceRecord, target: string): ActionForm => ({
  action: 'send',
  label: 'Send message',
  target,
  fields: [{ name: 'message', label: 'Message', type: 'area', maxLength: MAX_TEXT_LENGTH }],
  values: { message: '' },
  fixedArguments: { record_id: record.id },
})

/**
 * The title is limited to the length of a line, the body to that of a text. The space is passed as
 * `record_id`, like the record in the other forms.
 */
const createNewPageForm = (space: WorkspaceRecord): ActionForm => ({
  action: 'page',
  label: 'Create page',
  target: getRecordName(space),
  fields: [
    { name: 'title', label: 'Page title', maxLength: MAX_LINE_LENGTH },
    { name: 'body', label: 'Page body', type: 'area', maxLength: MAX_TEXT_LENGTH },
  ],
  values: { title: '', body: '' },
  fixedArguments: { record_id: space.id },
})
