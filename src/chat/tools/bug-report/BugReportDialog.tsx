import { Send } from 'lucide-react'
import { useState, type FormEvent } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { UiIcon } from '../../../kit/icons/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  Button,
  EmptyState,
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
      title={
        <span className="qv-bug-report-title">
          <span data-qv-header-icon="">
            <UiIcon name="warning" />
          </span>
          Report a Bug
        </span>
      }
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
        <form className="qv-bug-report" noValidate onSubmit={submit}>
          {error && <Notice tone="error">{error}</Notice>}
          <TextField
            label="Title"
            required
            maxLength={255}
            placeholder="Brief summary of the issue"
            value={report.title}
            onChange={(title) => change({ title })}
          />
          <div className="qv-bug-report-choices">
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
          </div>
          <TextAreaField
            label="Description"
            required
            rows={4}
            maxLength={5000}
            placeholder="What happened? What did you expect to happen?"
            value={report.description}
            onChange={(description) => change({ description })}
          />
          <TextAreaField
            label="Steps to Reproduce (optional)"
            rows={3}
            maxLength={3000}
            placeholder={'1. Go to...\n2. Click on...\n3. See error'}
            value={report.steps}
            onChange={(steps) => change({ steps })}
          />
          <aside className="qv-shape-container">
            <strong>Auto-captured context:</strong>
            <span>Thread: {threadId === null ? 'New conversation' : `#${threadId}`}</span>
            <span>Model: {model}</span>
            <span>Screen: {screenSize()}</span>
          </aside>
          <Button type="submit" tone="primary" busy={busy}>
            {busy ? (
              'Submitting...'
            ) : (
              <>
                <Send /> Submit Bug Report
              </>
            )}
          </Button>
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
