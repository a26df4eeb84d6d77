/*
 * Renders what appears below an expanded record: details, description, changed files, comments, a
 * loaded thread and the buttons. The record comes from the list, while threads and further details
 * are looked up in the workspace by record id. The configuration of the service decides which
 * buttons exist, and `RecordActionButton` connects each to the workspace or to a callback of the
 * parent. Loaded content isn't returned to the button but arrives through the workspace with a
 * later render.
 */
import {
  Button,
  ButtonLink,
  DetailList,
  Toolbar,
  useAnnounceStateChange,
} from '../../../kit/ui/index.ts'
import { list, object, text } from '../../../lib/read.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { formatRecordDateTime } from './dates.ts'
import type { ActionForm } from './actionForm.ts'
import type { RecordAction, WorkspaceConfig } from './workspaceConfig.ts'
import type { WorkspaceRecord } from './records.ts'
import type { Thread } from './requests.ts'
import type { Workspace } from './useIntegrationWorkspace.ts'

interface RecordDetailsProps {
  record: WorkspaceRecord
  config: WorkspaceConfig
  workspace: Workspace
  /**
   * Receives the finished form of an action. The dialog for it is up to the parent.
   */
  onOpenForm: (form: ActionForm) => void
  /**
   * Passes the record along, because the request itself may only say "this deal".
   */
  onAsk: (record: WorkspaceRecord, request: string | undefined) => void
}

/**
 * Created once for all records. It reads the status and name of each file from a value that the
 * record doesn't describe further.
 */
const readChangedFiles = list(object({ status: text, name: text }))

/** Details below the row of an expanded record. */
export function RecordDetails(props: RecordDetailsProps) {
  const { record, config, workspace, onOpenForm, onAsk } = props
  const { view } = workspace
  const { comments, changed_files } = record
  const files = readChangedFiles(changed_files)
  const link = httpsUrlOrNull(record.url)
  // Undefined until the thread of this record was loaded. The section below is left out until
  // then.
  const thread = workspace.threads[record.id]
  const details = workspace.details[record.id]
  // Screen readers announce when the details or the message thread have loaded, but not when a
  // refresh removes them.
  useAnnounceStateChange(details ?? null, details && 'Details loaded.')
  useAnnounceStateChange(thread ?? null, thread && 'Thread loaded.')
  // Comments are given their position as id, which serves as the React key in `MessageList`. A
  // loaded thread is passed on unchanged, so both use the same list.
  return (
    <div className="qv-workspace-details">
      <DetailList details={config.getDetails(record, view)} />
      {record.description && <p className="qv-workspace-text">{record.description}</p>}
      {record.description_truncated && (
        <small>Preview shortened. Open the original for the full text.</small>
      )}
      {typeof record['content_notice'] === 'string' && <small>{record['content_notice']}</small>}
      {files.length > 0 && (
        <ul>
          {files.map(({ status, name }) => (
            <li key={name}>{[status, name].filter(Boolean).join(' · ')}</li>
          ))}
        </ul>
      )}
      <MessageList
        messages={comments.map(({ author, created_at: time, text: commentText }, position) => ({
          id: String(position),
          author,
          at: time,
          text: commentText,
        }))}
        coverage={record.comments_coverage}
      />
      {thread && (
        <section aria-label="Thread">
          <h4>Thread</h4>
          <MessageList {...thread} />
        </section>
      )}
      <Toolbar>
        {config.getRecordActions(record, view).map((recordAction) => (
          <RecordActionButton
            key={recordAction.label}
            recordAction={recordAction}
            record={record}
            workspace={workspace}
            onOpenForm={onOpenForm}
            onAsk={onAsk}
          />
        ))}
        <ButtonLink size="small" tone="quiet" icon="external" href={link}>
          Open in {config.title}
        </ButtonLink>
      </Toolbar>
    </div>
  )
}

/**
 * The button gets the action already chosen, so it doesn't need the configuration.
 */
interface RecordActionButtonProps extends Omit<RecordDetailsProps, 'config'> {
  recordAction: RecordAction
}

/** Opens the content of a record, loads more of it, opens a form, or asks the assistant. */
function RecordActionButton(props: RecordActionButtonProps) {
  // An action is recognized by the property it has: `browse`, `read` or `form`, checked in this
  // order. What remains is a request for the assistant.
  const { recordAction, record, workspace, onOpenForm, onAsk } = props
  const { action } = workspace
  const { label } = recordAction
  // The busy key contains the record id, such as "open r1". Only the button of that record shows
  // progress, while `action.busy` disables the others.
  if ('browse' in recordAction)
    return (
      <Button
        size="small"
        tone="primary"
        icon="folder"
        busy={action.isBusy(`open ${record.id}`)}
        disabled={action.busy}
        onClick={() => void workspace.openByDescriptor(recordAction.browse, record)}
      >
        {label}
      </Button>
    )
  if ('read' in recordAction) {
    // Any value other than `thread` loads the details. The value is also part of the busy key
    // below, such as "thread r1", so two read buttons of one record show progress separately.
    const loadContent =
      recordAction.read === 'thread' ? workspace.loadThread : workspace.loadDetails
    return (
      <Button
        size="small"
        busy={action.isBusy(`${recordAction.read} ${record.id}`)}
        disabled={action.busy}
        onClick={() => void loadContent(record)}
      >
        {label}
      </Button>
    )
  }
  // Opening a form changes nothing yet, but it waits until the running action is finished.
  if ('form' in recordAction)
    return (
      <Button size="small" disabled={action.busy} onClick={() => onOpenForm(recordAction.form)}>
        {label}
      </Button>
    )
  // Asking the assistant doesn't use the shared action state, so this button stays enabled while
  // something loads.
  return (
    <Button size="small" onClick={() => onAsk(record, recordAction.ask)}>
      {label}
    </Button>
  )
}

/**
 * Used for comments and threads. Without messages there is no empty list, but a note on the
 * coverage is still shown, which can explain why nothing is there.
 */
const MessageList = ({ messages, coverage }: Thread) => (
  <>
    {messages.length > 0 && (
      <ul className="qv-workspace-talk">
        {messages.map(({ id, author, at: time, text: messageText }) => (
          <li key={id}>
            <strong>{author || 'Author not provided'}</strong>
            {time && <small>{formatRecordDateTime(time)}</small>}
            <p>{messageText}</p>
          </li>
        ))}
      </ul>
    )}
    {coverage && <small>{coverage}</small>}
  </>
)
