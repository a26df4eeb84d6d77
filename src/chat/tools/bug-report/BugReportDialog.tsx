/*
 * Shows a form for a bug report and replaces it with a thank-you message once the report is sent.
 * The form starts with the description that came with the dialog. On submit, its values go to
 * `submitBugReport` together with the open conversation and the selected model. A failure shows up
 * above the submit button, with the form still in place. The box at the end of the form shows the
 * user part of the context that is sent along.
 */
import { Send } from 'lucide-react'
import { useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  Button,
  DialogFooter,
  EmptyState,
  FieldGrid,
  ModalDialog,
  ActionError,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { useChatState, useChatStore } from '../../useChatState.tsx'
import {
  CATEGORIES,
  NEW_REPORT,
  formatWindowSize,
  SEVERITIES,
  submitBugReport,
} from './bugReport.ts'
import './bug-report.css'

/**
 * Shared by both required fields, so the message names the two of them whichever is empty. The
 * form has `noValidate`, so the browser doesn't show its own messages.
 */
const MISSING = 'Title and description are required'

/**
 * Dialog to report a bug. The assistant can open it with a description. The text is kept until it's
 * sent.
 */
export default function BugReportDialog({ dialog, onClose }: DialogProps<'bug_report'>) {
  const chat = useChatStore()
  // Null until the conversation exists, which the form shows as "New conversation".
  const threadId = useChatState((state) => state.threadId)
  const model = chat.model.getSelected()
  // If the assistant opens the dialog for another bug while the confirmation is displayed, `dialog`
  // is a new object, and the user can write a new report.
  const [dialogOfSentReport, setDialogOfSentReport] = useState<typeof dialog>()
  // Compares by identity, not by content: another report with the same description still gets an
  // empty confirmation state. At first nothing was sent, so the form is shown.
  const isSent = dialogOfSentReport === dialog
  // Only the description is prefilled. Severity and category start with the defaults of a new
  // report, and the title is left for the user.
  const form = useForm(
    { ...NEW_REPORT, description: dialog.description },
    async (report) => {
      // An error thrown here skips the return, so the report doesn't count as saved.
      await submitBugReport(report, { threadId, model })
      return report
    },
    {
      createsRecord: true,
      // Remembers which dialog was sent instead of a plain yes or no, which would have to be reset
      // for the next report.
      onSaved: () => setDialogOfSentReport(dialog),
      checks: { title: MISSING, description: MISSING },
    },
  )
  const { field } = form

  return (
    <ModalDialog
      icon="warning"
      title="Report a Bug"
      closeLabel="Close panel"
      closesBy="buttons"
      form={form}
      onClose={onClose}
    >
      {isSent ? (
        <EmptyState
          icon="check"
          title="Thanks for the report!"
          text="We'll look into this and get it fixed."
          action={<Button onClick={onClose}>Close</Button>}
        />
      ) : (
        <form noValidate onSubmit={form.submit}>
          <FieldGrid columns={2}>
            <TextField
              label="Title"
              required
              className="qv-field-wide"
              maxLength={255}
              placeholder="Brief summary of the issue"
              {...field('title')}
            />
            <SelectField label="Severity" options={SEVERITIES} {...field('severity')} />
            <SelectField label="Category" options={CATEGORIES} {...field('category')} />
            <TextAreaField
              label="Description"
              required
              className="qv-field-wide"
              rows={4}
              maxLength={5000}
              placeholder="What happened? What did you expect to happen?"
              {...field('description')}
            />
            <TextAreaField
              label="Steps to Reproduce (optional)"
              className="qv-field-wide"
              rows={3}
              maxLength={3000}
              placeholder={'1. Go to...\n2. Click on...\n3. See error'}
              {...field('steps')}
            />
            <aside className="qv-bug-report-context qv-field-wide qv-shape-container">
              <strong>Auto-captured context:</strong>
              <span>Thread: {threadId === null ? 'New conversation' : `#${threadId}`}</span>
              <span>Model: {model}</span>
              <span>Screen: {formatWindowSize()}</span>
            </aside>
          </FieldGrid>
          <DialogFooter>
            <ActionError>{form.error}</ActionError>
            <Button
              type="submit"
              tone="primary"
              icon={<Send />}
              className="qv-bug-report-submit"
              busy={form.saving}
            >
              {form.saving ? 'Submitting...' : 'Submit Bug Report'}
            </Button>
          </DialogFooter>
        </form>
      )}
    </ModalDialog>
  )
}
