import { useState } from 'react'
import { createNotesConflictCheck, useLoadRecord, useVersionedForm } from '../../kit/data/index.ts'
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
import { getUrlIfOnService } from '../../lib/urls.ts'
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
  onQaReviewChanged: () => void
  onClose: () => void
  /** Called after each save, even if the dialog stays open because the user has typed more. */
  onUpdated: (status: string) => void
}

interface BugReportFormValues {
  statusValue: string
  notes: string
}

const getBugReportFormValues = ({ status, admin_notes }: BugReport): BugReportFormValues => ({
  statusValue: status,
  notes: admin_notes,
})

export function BugReportDialog(props: BugReportDialogProps) {
  const { canInspect, onInspect, onQaReviewChanged, onClose, onUpdated } = props
  const { id } = props.bug
  const load = useLoadRecord(['bug report', id], () => loadBugReport(id))
  const bug = load.data ?? props.bug
  const saveChangedValues = useSaveChangedValues()
  const { form } = useVersionedForm(
    bug,
    getBugReportFormValues,
    async ({ statusValue }, originalBug, changedValues) => {
      const savedBug = await saveChangedValues(originalBug, changedValues)
      load.setData(() => savedBug)
      onUpdated(statusValue)
      return savedBug
    },
    { onSaved: onClose },
  )
  return (
    <EditFormDialog
      title={`Bug Report #${id}`}
      form={form}
      saveLabel="Update Bug Report"
      size="large"
      onClose={onClose}
    >
      <ErrorNotices loadState={load} />
      <BugReportDetails bug={bug} />
      {bug.qa_review && (
        <BugQaReviewBox
          initial={bug.qa_review}
          canInspect={canInspect}
          onInspect={onInspect}
          onChanged={onQaReviewChanged}
        />
      )}
      <SelectField label="Status" options={STATUSES} {...form.field('statusValue')} />
      <TextAreaField
        label="Admin Notes"
        placeholder="Internal notes about this bug…"
        rows={4}
        maxLength={2000}
        help={`${form.values.notes.length}/2000`}
        {...form.field('notes')}
      />
    </EditFormDialog>
  )
}

/**
 * Returns a function that saves the status and the notes. The service always saves both together. If
 * the user has only changed one of them, the other is taken from the latest version, so that changes
 * by others are kept.
 */
function useSaveChangedValues() {
  // Remembers which notes by others the user has already seen in an error. Saving again then
  // overwrites them.
  const [throwIfNotesConflict] = useState(createNotesConflictCheck)
  return async (
    originalBug: BugReport,
    changedValues: Partial<BugReportFormValues>,
  ): Promise<BugReport> => {
    const { statusValue: newStatus, notes: newNotes } = changedValues
    const latestBug = await loadBugReport(originalBug.id)
    if (newNotes !== undefined)
      throwIfNotesConflict(latestBug.admin_notes, newNotes, originalBug.admin_notes)
    const valuesToSave = {
      status: newStatus ?? latestBug.status,
      admin_notes: newNotes ?? latestBug.admin_notes,
    }
    await saveBugReport(originalBug.id, valuesToSave)
    return { ...originalBug, ...valuesToSave }
  }
}

/** What the user has reported. */
function BugReportDetails({ bug }: { bug: BugReport }) {
  const screenshot = getUrlIfOnService(bug.screenshot_url)
  return (
    <>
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
    </>
  )
}
