import { useForm } from '../../../kit/data/index.ts'
import { saveCalendarWorkflow, type CalendarWorkflow } from './automation.ts'
import {
  getWorkflowDraft,
  newCalendarWorkflowDraft,
  type CalendarWorkflowDraft,
} from './workflowDraft.ts'

interface WorkflowFormOptions {
  siteId: number | string
  /** Null for a new workflow. */
  saved: CalendarWorkflow | null
  onSaved: (message: string) => void
}

/**
 * The form for a calendar workflow. Users have to agree to what the workflow does automatically (the
 * field `confirmed`). Edit all other fields with `settings` instead of `form`: it also resets this
 * consent, because it doesn't cover the new values.
 */
export function useWorkflowForm({ siteId, saved, onSaved }: WorkflowFormOptions) {
  const form = useForm(
    saved ? getWorkflowDraft(saved) : newCalendarWorkflowDraft(),
    async (values, changed) => {
      await saveCalendarWorkflow(siteId, values, changed, saved)
      return values
    },
    {
      // `createsRecord` makes the fields read-only during a save. Changes in the meantime would
      // need the user's consent again.
      createsRecord: true,
      checks: {
        label: 'Enter a workflow name.',
        horizon_days: (days) =>
          !(days && days >= 7 && days <= 365) && 'Enter a number of days from 7 to 365.',
      },
      onSaved: () => onSaved(getWorkflowSavedMessage(saved)),
    },
  )
  const changeSettings = (changes: Partial<CalendarWorkflowDraft>) =>
    form.change({ confirmed: false, ...changes })
  return {
    form,
    settings: {
      change: changeSettings,
      field: <Name extends keyof CalendarWorkflowDraft>(name: Name) => ({
        ...form.field(name),
        onChange: (value: CalendarWorkflowDraft[Name]) => changeSettings({ [name]: value }),
      }),
    },
  }
}

function getWorkflowSavedMessage(saved: CalendarWorkflow | null): string {
  if (saved?.policy.cancelled_at) return 'Settings saved. Workflow remains cancelled.'
  if (saved && !saved.enabled) return 'Settings saved. Workflow remains paused.'
  return 'Settings saved for future processing. Published events are unchanged.'
}
