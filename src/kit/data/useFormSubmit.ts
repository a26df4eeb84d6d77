import { useRef } from 'react'
import { RequestError } from '../../lib/http.ts'
import { waitForTypingPause } from '../page/typing.ts'
import { getChangedFields } from './changedFields.ts'
import type { FormOptions } from './form.ts'
import type { Action } from './useActionRunner.ts'
import type { useFocusFirstError } from './useFocusFirstError.ts'
import { useFormClosedAnnouncement } from './useFormClosedAnnouncement.ts'
import type { useFormErrors } from './useFormErrors.ts'
import type { useFormValues } from './useFormValues.ts'
import { useQueuedSubmits } from './useQueuedSubmits.ts'
import type { Unsaved } from './useUnsavedWorkTracker.ts'

/**
 * Saves the form and returns the record as it is stored now. `changed` contains the fields that the
 * user has changed, and `saved` the previously saved record.
 */
export type SaveForm<Values> = (
  values: Values,
  changed: Partial<Values>,
  saved: Values,
) => Values | Promise<Values>

interface FormParts<Values extends object> {
  formValues: ReturnType<typeof useFormValues<Values>>
  fieldErrors: ReturnType<typeof useFormErrors<Values>>
  firstError: ReturnType<typeof useFocusFirstError>
  unsaved: Unsaved
  action: Action
}

/**
 * Handles the submits of a form:
 *
 * 1. `validateAndSave` runs the checks. If one fails, its field gets the focus.
 * 2. It calls `save`. During this, `queueNewInput` handles further submits.
 * 3. The returned record replaces the saved one. Only newer input stays in the form. If there is
 *    none, `onSaved` is called.
 * 4. `queuedSubmits` saves the newer input if the user has submitted it.
 */
export function useFormSubmit<Values extends object>(
  save: SaveForm<Values>,
  { createsRecord = false, onSaved }: FormOptions<Values>,
  { formValues, fieldErrors, firstError, unsaved, action }: FormParts<Values>,
) {
  /**
   * The values of the render in which the user submits. They don't change during the save. Only
   * `inputStore.getState()` returns what the user has typed since.
   */
  const submitted = formValues
  const { inputStore } = formValues
  /** The values that are being saved, or null. */
  const savingValues = useRef<Values | null>(null)
  const queuedSubmits = useQueuedSubmits(
    action.busy,
    () => !formValues.hasInput || validateAndSave(),
  )
  const prepareAnnouncement = useFormClosedAnnouncement(firstError.form)

  async function validateAndSave(): Promise<boolean> {
    fieldErrors.clear()
    if (firstError.reportIncompleteField()) return false
    if (fieldErrors.showFailedChecks()) {
      action.clearError()
      firstError.focusAfterRender()
      return false
    }
    savingValues.current = submitted.values
    const announceFormClosed = prepareAnnouncement()
    const submittedAt = performance.now()
    const hasWorked = await action.run('save', async () => {
      let record: Values
      try {
        record = await unsaved.trackSave(() => saveAndWaitForTypingPause(submittedAt))
      } catch (failure) {
        handleSaveFailure(failure)
        throw failure
      }
      const hasNewInput = storeSavedRecord(record)
      if (hasNewInput) return
      unsaved.discard()
      if (!onSaved || !unsaved.isFormOpen()) return
      onSaved(record)
      announceFormClosed()
    })
    if (savingValues.current === submitted.values) savingValues.current = null
    return hasWorked
  }

  async function saveAndWaitForTypingPause(submittedAt: number): Promise<Values> {
    try {
      return await save(submitted.values, submitted.changed, submitted.savedRecord)
    } finally {
      // Fields are read-only while a record is being created, and the form may then be cleared for
      // the next record. If the user is still typing, wait for a pause. Otherwise, the last letters
      // of the word would end up in the next record.
      if (createsRecord && document.activeElement?.hasAttribute('readonly'))
        await waitForTypingPause(submittedAt)
    }
  }

  function handleSaveFailure(failure: unknown) {
    const hasFieldErrors = fieldErrors.showServiceErrors(failure)
    const hasNewInput = inputStore.getState() !== submitted.input
    if (hasFieldErrors && !hasNewInput) firstError.focusAfterRender()
    queuedSubmits.cancelAll()
  }

  /** Only keeps input that is newer than the save. Returns whether there is any. */
  function storeSavedRecord(record: Values): boolean {
    submitted.handleSaved(record, Object.keys(submitted.changed))
    const newInput = getChangedFields(inputStore.getState(), submitted.values)
    inputStore.setState(newInput, true)
    return Object.keys(newInput).length > 0
  }

  /**
   * Handles a second submit during a save. If the user has changed the input since the save
   * started, it's saved again afterwards. Otherwise, the submit was a double click, and is ignored.
   */
  async function queueNewInput(valuesBeingSaved: Values): Promise<boolean> {
    const newInput = getChangedFields(inputStore.getState(), valuesBeingSaved)
    if (createsRecord || Object.keys(newInput).length === 0) return false
    const waitForNextSave = async () => {
      const hasWorked = await queuedSubmits.waitForNextSave()
      // Reject without a message, because the failed save has already shown its error.
      if (!hasWorked) throw new RequestError('', 'aborted')
    }
    return unsaved.trackSave(waitForNextSave).then(
      () => true,
      () => false,
    )
  }

  return {
    submit: (): Promise<boolean> =>
      savingValues.current ? queueNewInput(savingValues.current) : validateAndSave(),
    /**
     * Whether a save is running. Unlike `action.busy`, this is already true before the next render.
     * A second click or a typed letter can follow sooner.
     */
    isSaving: () => savingValues.current !== null,
    cancelQueuedSubmits: queuedSubmits.cancelAll,
  }
}
