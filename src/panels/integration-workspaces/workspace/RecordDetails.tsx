import { Button, ButtonLink, Facts, Toolbar, useTellNews } from '../../../kit/ui/index.ts'
import { list, record as readFields, text } from '../../../lib/read.ts'
import { httpsUrlOrNull } from '../../../lib/urls.ts'
import { recordTime } from './dates.ts'
import type { ActionForm, Description } from './description.ts'
import type { Thread, WorkspaceRecord } from './records.ts'
import type { Workspace } from './useWorkspace.ts'

interface RecordDetailsProps {
  record: WorkspaceRecord
  description: Description
  workspace: Workspace
  onForm: (form: ActionForm) => void
  onAsk: (record: WorkspaceRecord, request: string | undefined) => void
}

const listOfFiles = list(readFields({ status: text, name: text }))

/** Details below the row of an expanded record. */
export function RecordDetails(props: RecordDetailsProps) {
  const { record, description, workspace, onForm, onAsk } = props
  const { place, action } = workspace
  const { comments, changed_files } = record
  const files = listOfFiles(changed_files)
  const link = httpsUrlOrNull(record.url)
  const thread = workspace.threads[record.id]
  const details = workspace.details[record.id]
  // A refresh removes the details and the thread, which isn't announced.
  useTellNews(details ?? null, details && 'Details loaded.')
  useTellNews(thread ?? null, thread && 'Thread loaded.')
  return (
    <div className="qv-workspace-details">
      <Facts facts={description.facts(record, place)} />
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
      <Talk
        messages={comments.map(({ author, created_at: at, text: words }, position) => ({
          id: String(position),
          author,
          at,
          text: words,
        }))}
        coverage={record.comments_coverage}
      />
      {thread && (
        <section aria-label="Thread">
          <h4>Thread</h4>
          <Talk {...thread} />
        </section>
      )}
      <Toolbar>
        {description.recordActions(record, place).map((recordAction) => {
          const { label } = recordAction
          if ('browse' in recordAction)
            return (
              <Button
                key={label}
                size="small"
                tone="primary"
                icon="folder"
                busy={action.isBusy(`open ${record.id}`)}
                disabled={action.busy}
                onClick={() => void workspace.openView(recordAction.browse, record)}
              >
                {label}
              </Button>
            )
          if ('read' in recordAction) {
            const read =
              recordAction.read === 'thread' ? workspace.readThread : workspace.readDetails
            return (
              <Button
                key={label}
                size="small"
                busy={action.isBusy(`${recordAction.read} ${record.id}`)}
                disabled={action.busy}
                onClick={() => void read(record)}
              >
                {label}
              </Button>
            )
          }
          if ('form' in recordAction)
            return (
              <Button
                key={label}
                size="small"
                disabled={action.busy}
                onClick={() => onForm(recordAction.form)}
              >
                {label}
              </Button>
            )
          return (
            <Button key={label} size="small" onClick={() => onAsk(record, recordAction.ask)}>
              {label}
            </Button>
          )
        })}
        <ButtonLink size="small" tone="quiet" icon="external" href={link}>
          Open in {description.title}
        </ButtonLink>
      </Toolbar>
    </div>
  )
}

const Talk = ({ messages, coverage }: Thread) => (
  <>
    {messages.length > 0 && (
      <ul className="qv-workspace-talk">
        {messages.map(({ id, author, at, text: words }) => (
          <li key={id}>
            <strong>{author || 'Author not provided'}</strong>
            {at && <small>{recordTime(at)}</small>}
            <p>{words}</p>
          </li>
        ))}
      </ul>
    )}
    {coverage && <small>{coverage}</small>}
  </>
)
