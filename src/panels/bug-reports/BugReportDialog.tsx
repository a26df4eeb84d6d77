import { useState } from 'react'
import {
  createNotesConflictCheck,
  patchLatestRecord,
  useLoadRecord,
  useVersionedForm,
} from '../../kit/data/index.ts'
import {
  ArtworkImage,
  Badge,
  EditFormDialog,
  DetailList,
  ErrorNotices,
  SelectField,
  TextAreaField,
} from '../../kit/ui/index.ts'
import { formatDateTime } from '../../lib/time.ts'
import { toServiceUrlOrEmpty } from '../../lib/urls.ts'
import {
  loadBugReport,
  saveBugReport,
  getBugSeverityTone,
  STATUSES,
  getBugStatusTone,
  type BugReport,
} from './bugReports.ts'
import { BugQaReviewBox } from './qa/BugQaReviewBox.tsx'

interface BugReportDialogProps {
  /** The bug report as it was in the list. Its latest version is loaded when the dialog opens. */
  bug: BugReport
  canInspect: boolean
  onInspect: () => void
  onReviewed: () => void
  onClose: () => void
  onSaved: (status: string) => void
}

const getBugReportFormValues = ({ status, admin_notes }: BugReport) => ({
  statusValue: status,
  notes: admin_notes,
})

export function BugReportDialog(props: BugReportDialogProps) {
  const { canInspect, onInspect, onReviewed, onClose, onSaved } = props
  const { id } = props.bug
  const load = useLoadRecord(['bug report', id], () => loadBugReport(id))
  const bug = load.data ?? props.bug
  const [checkNotesConflict] = useState(createNotesConflictCheck)
  const { form } = useVersionedForm(
    bug,
    getBugReportFormValues,
    async ({ statusValue, notes }, originalBug, changed) => {
      const saved = await patchLatestRecord(
        async () => {
          const latest = await loadBugReport(id)
          if (changed.notes !== undefined)
            checkNotesConflict(latest.admin_notes, notes, originalBug.admin_notes)
          return getBugReportFormValues(latest)
        },
        changed,
        async (draft) => {
          const changes = { status: draft.statusValue, admin_notes: draft.notes }
          await saveBugReport(id, changes)
          return { ...originalBug, ...changes }
        },
      )
      load.setData(() => saved)
      onSaved(statusValue)
      return saved
    },
    { onSaved: onClose },
  )
  const { notes } = form.values
  const screenshot = toServiceUrlOrEmpty(bug.screenshot_url)
  return (
    <EditFormDialog
      title={`Bug Report #${id}`}
      form={form}
      saveLabel="Update Bug Report"
      size="large"
      onClose={onClose}
    >
      <ErrorNotices loadState={load} />
      <p className="qv-bug-badges">
        <Badge tone={getBugSeverityTone(bug.severity)}>{bug.severity.toUpperCase()}</Badge>
        <Badge tone={getBugStatusTone(bug.status)}>
          {bug.status.replaceAll('_', ' ').toUpperCase()}
        </Badge>
      </p>
      <DetailList
        className="qv-bug-facts"
        details={[
          ['Title', bug.title],
          ['Description', bug.description],
          ['Steps to Reproduce', bug.steps_to_reproduce],
          ['Reporter', [bug.reporter_name, bug.reporter_email].filter(Boolean).join('\n')],
          [
            'Submitted',
            formatDateTime(bug.created_at, { ifNoZone: 'local' }) || bug.created_at || '—',
          ],
          ['Browser', bug.browser],
          ['Device', bug.device],
          ['Screen', bug.screen_resolution],
          ['Model', bug.current_model],
          ['Thread', bug.thread_id && `#${bug.thread_id}`],
        ]}
      />
      {screenshot && <ArtworkImage src={screenshot} alt={`Screenshot for bug #${bug.id}`} />}
      {bug.qa_review && (
        <BugQaReviewBox
          initial={bug.qa_review}
          canInspect={canInspect}
          onInspect={onInspect}
          onChanged={onReviewed}
        />
      )}
      <SelectField label="Status" options={STATUSES} {...form.field('statusValue')} />
      <TextAreaField
        label="Admin Notes"
        placeholder="Internal notes about this bug…"
        rows={4}
        maxLength={2000}
        help={`${notes.length}/2000`}
        {...form.field('notes')}
      />
    </EditFormDialog>
  )
}
