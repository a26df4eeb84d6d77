import { formatDateTime } from '../../../lib/time.ts'
import { useActionRunner, useForm } from '../../../kit/data/index.ts'
import { renderIcon } from '../../../kit/icons/index.ts'
import {
  Badge,
  Button,
  HintText,
  Notice,
  ActionError,
  TextAreaField,
  Toolbar,
  type Tone,
} from '../../../kit/ui/index.ts'
import { ACTION_ICONS } from './actions.tsx'
import {
  approveOrDismissAction,
  isMailboxActionRunning,
  getMailboxActionStatusLabel,
  saveReplyDraft,
  type MailboxAction,
} from './mailbox.ts'

interface MailboxActionCardProps {
  action: MailboxAction
  /** Called with the updated action after the user has approved, dismissed or edited it. */
  onChange: (action: MailboxAction) => unknown
}

const TONES: Record<string, Tone> = { failed: 'error', uncertain: 'error', pending: 'accent' }

/**
 * Shows something that the assistant wants to do or has done in a mailbox, such as a reply draft.
 * Includes the result, or buttons to approve or dismiss it.
 */
export function MailboxActionCard({ action, onChange }: MailboxActionCardProps) {
  const {
    action: actionKey,
    subject,
    summary,
    sender,
    status,
    updated_at,
    result,
    message,
  } = action
  const isPending = status === 'pending'
  const isDraft = actionKey === 'draft'
  const { run, busy: isDeciding, error } = useActionRunner()
  const form = useForm({ content: action.content }, async (values) => {
    await onChange(await saveReplyDraft(action, values.content))
    return values
  })
  const isBusy = isDeciding || form.saving
  const approveOrDismiss = (decision: 'approve' | 'dismiss') =>
    void run('decide', async () => {
      const updatedAction = await approveOrDismissAction(action, decision)
      form.discard()
      await onChange(updatedAction)
    })
  const facts = [
    ['Folder', action.folder],
    ['File', action.attachment_name],
    ['Shared with project', action.project_name],
    ['Private company filing', action.company_name],
  ].filter(([, value]) => value)
  // The project and the company only say where the file was saved.
  const hasFolderOrFile = Boolean(action.folder || action.attachment_name)

  return (
    <article className="qv-mailbox-action-card">
      <header className="qv-mailbox-action-header">
        {renderIcon(isDraft ? ACTION_ICONS.draft : 'clipboard')}
        <strong>{subject || summary}</strong>
        {sender && <small>{sender}</small>}
      </header>
      <p className="qv-mailbox-action-meta">
        <Badge tone={TONES[status]}>{getMailboxActionStatusLabel(status)}</Badge>
        {formatDateTime(updated_at)}
      </p>
      {hasFolderOrFile && (
        <p className="qv-mailbox-action-meta">
          {facts.map(([name, value]) => (
            <span key={name}>
              {name}: <b>{value}</b>
            </span>
          ))}
        </p>
      )}
      {isDraft && (isPending || form.dirty) && (
        <TextAreaField
          label="Reply draft"
          help={isPending && 'Check the details, then save it to Drafts. Nothing is sent.'}
          rows={8}
          readOnly={isDeciding}
          {...form.field('content')}
        />
      )}
      <ActionError>{action.error}</ActionError>
      {status === 'completed' && <p role="status">{result.message || message}</p>}
      {isMailboxActionRunning(action) && (
        <Notice>
          {status === 'working'
            ? 'Your action is being processed.'
            : 'Your draft is being prepared. You can leave this panel and return later.'}
        </Notice>
      )}
      {status === 'uncertain' && (
        <Notice>
          Check your mailbox before trying again. Quorvin has not repeated this action.
        </Notice>
      )}
      <ActionError>{error ?? form.error}</ActionError>
      {isPending && (
        <Toolbar>
          {(form.dirty || form.saving) && (
            <Button
              type="submit"
              tone="primary"
              busy={form.saving}
              onClick={() => void form.submit()}
            >
              Save draft edits
            </Button>
          )}
          <Button
            tone={form.dirty ? 'secondary' : 'primary'}
            icon="check"
            busy={isDeciding}
            disabled={isBusy || form.dirty}
            onClick={() => approveOrDismiss('approve')}
          >
            {isDeciding ? 'Working…' : isDraft ? 'Save to mailbox Drafts' : 'Approve this action'}
          </Button>
          <Button tone="quiet" disabled={isBusy} onClick={() => approveOrDismiss('dismiss')}>
            Dismiss
          </Button>
        </Toolbar>
      )}
      {form.dirty &&
        (isPending ? (
          <HintText>Save your edits before approving this draft.</HintText>
        ) : (
          <Notice tone="warning">
            This draft was already approved or discarded elsewhere, without your edits.{' '}
            <button type="button" className="qv-mailbox-text-link" onClick={form.discard}>
              Discard my edits
            </button>
          </Notice>
        ))}
    </article>
  )
}
