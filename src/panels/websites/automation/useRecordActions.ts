import { useState } from 'react'
import { useActionRunner, useRunWithAlertAfterLeaving } from '../../../kit/data/index.ts'
import type {
  CalendarAutomationStatus,
  CalendarImportItem,
  CalendarWorkflow,
} from './automation.ts'

export const getWorkflowKey = ({ id }: Pick<CalendarWorkflow, 'id'>) => `workflow ${id}`
export const getImportedEventKey = ({ id }: Pick<CalendarImportItem, 'id'>) => `event ${id}`

/** An action of a workflow or an imported event. */
export interface RecordAction {
  /** The result of `getWorkflowKey` or `getImportedEventKey`. */
  recordKey: string
  actionName: string
  /** Title of the workflow or event, for an alert if the action fails after the user has left. */
  recordTitle: string
  /** Confirms the completed action in a toast. */
  doneMessage: string
  send: () => Promise<unknown>
}

export type RecordActions = ReturnType<typeof useRecordActions>

/**
 * Runs the actions of workflows and imported events. Each action ends with a toast, and reloads the
 * displayed status.
 */
export function useRecordActions(reload: () => Promise<unknown>, toast: (text: string) => void) {
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()
  /** The workflow or event that was clicked last. Errors are displayed next to it. */
  const [clickedRecordKey, setClickedRecordKey] = useState('')

  /** For `InlineConfirmation`, which displays the error itself. */
  const runAndThrowError = async ({ recordTitle, doneMessage, send }: RecordAction) => {
    await runWithAlert(recordTitle, send)
    toast(doneMessage)
    await reload()
  }
  /** If the action fails, the error is displayed next to the record: see `getError`. */
  const runAndShowError = (recordAction: RecordAction) => {
    const { recordKey, actionName } = recordAction
    // Clear the error of the previous record. Otherwise, it would be shown next to this one.
    action.clearError()
    setClickedRecordKey(recordKey)
    return action.run(`${recordKey} ${actionName}`, () => runAndThrowError(recordAction))
  }
  return {
    /** Whether any action is running, except for those of an `InlineConfirmation`. */
    isBusy: action.busy,
    isRunning: (recordKey: string, actionName: string) =>
      action.isBusy(`${recordKey} ${actionName}`),
    runAndShowError,
    runAndThrowError,
    getError: (recordKey: string) => (recordKey === clickedRecordKey ? action.error : null),
    /** Returns the error of a workflow or event that the status doesn't list anymore. */
    getErrorOfUnlistedRecord(status: CalendarAutomationStatus | undefined) {
      const { workflows = [], importedEvents = [] } = status ?? {}
      const isListed =
        workflows.some((workflow) => getWorkflowKey(workflow) === clickedRecordKey) ||
        importedEvents.some((event) => getImportedEventKey(event) === clickedRecordKey)
      return isListed ? null : action.error
    },
  }
}
