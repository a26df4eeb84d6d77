import { Send } from 'lucide-react'
import { useState, type FormEvent } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  Button,
  DialogFooter,
  EmptyState,
  FieldGrid,
  ModalDialog,
  Notice,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { useChat, useChatStore } from '../../useChat.tsx'
import {
  CATEGORIES,
  NEW_REPORT,
  screenSize,
  SEVERITIES,
  submitBugReport,
  type BugReport,
} from './bugReport.ts'
import './bug-report.css'

/** Stays until one of its own buttons is pressed: a slip must not cost what was written. */
export default function BugReportDialog({ dialog, onClose }: DialogProps<'bug_report'>) {
  const chat = useChatStore()
  const threadId = useChat((state) => state.threadId)
  const model = chat.model.selected()
  const [report, setReport] = useDescribedReport(dialog.description)
  const [isSent, setSent] = useState(false)
  const { run, busy, error } = useAction()

  const change = (part: Partial<BugReport>) => setReport((known) => ({ ...known, ...part }))
  const submit = async (event: FormEvent) => {
    event.preventDefault()
    if (await run('submit', () => submitBugReport(report, { threadId, model }))) setSent(true)
  }

  return (
    <ModalDialog
      icon="warning"
      title="Report a Bug"
      closeLabel="Close panel"
      closesBy="buttons"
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
        <form noValidate onSubmit={submit}>
          <FieldGrid columns={2}>
            <TextField
              label="Title"
              required
              className="qv-field-wide"
              maxLength={255}
              placeholder="Brief summary of the issue"
              value={report.title}
              onChange={(title) => change({ title })}
            />
            <SelectField
              label="Severity"
              value={report.severity}
              options={SEVERITIES}
              onChange={(severity) => change({ severity })}
            />
            <SelectField
              label="Category"
              value={report.category}
              options={CATEGORIES}
              onChange={(category) => change({ category })}
            />
            <TextAreaField
              label="Description"
              required
              className="qv-field-wide"
              rows={4}
              maxLength={5000}
              placeholder="What happened? What did you expect to happen?"
              value={report.description}
              onChange={(description) => change({ description })}
            />
            <TextAreaField
              label="Steps to Reproduce (optional)"
              className="qv-field-wide"
              rows={3}
              maxLength={3000}
              placeholder={'1. Go to...\n2. Click on...\n3. See error'}
              value={report.steps}
              onChange={(steps) => change({ steps })}
            />
            <aside className="qv-bug-report-context qv-field-wide qv-shape-container">
              <strong>Auto-captured context:</strong>
              <span>Thread: {threadId === null ? 'New conversation' : `#${threadId}`}</span>
              <span>Model: {model}</span>
              <span>Screen: {screenSize()}</span>
            </aside>
          </FieldGrid>
          <DialogFooter>
            {error && <Notice tone="error">{error}</Notice>}
            <Button
              type="submit"
              tone="primary"
              icon={<Send />}
              className="qv-bug-report-submit"
              busy={busy}
            >
              {busy ? 'Submitting...' : 'Submit Bug Report'}
            </Button>
          </DialogFooter>
        </form>
      )}
    </ModalDialog>
  )
}

/** The assistant may describe the fault, also while the form is open: the newest text counts. */
function useDescribedReport(description: string) {
  const [given, setGiven] = useState(description)
  const [report, setReport] = useState<BugReport>({ ...NEW_REPORT, description })
  if (given !== description) {
    setGiven(description)
    if (description) setReport({ ...report, description })
  }
  return [report, setReport] as const
}
