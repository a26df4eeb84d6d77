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
  errorFocus: ReturnType<typeof useFocusFirstError>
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
  { formValues, fieldErrors, errorFocus, unsaved, action }: FormParts<Values>,
) {
  // These belong to the render in which the user submits, and don't change during the save. Only
  // `inputStore.getState()` returns what the user has typed since.
  const { values: submittedValues, input: submittedInput, inputToSave, savedRecord } = formValues
  const { inputStore, hasInput, handleSaved } = formValues
  /** The values that are being saved, or null. */
  const savingValues = useRef<Values | null>(null)
  // Called once the form has re-rendered after a save, so this `validateAndSave` has the newer input.
  const queuedSubmits = useQueuedSubmits(action.busy, () => !hasInput || validateAndSave())
  const prepareAnnouncement = useFormClosedAnnouncement(errorFocus.form)

  const submit = (): Promise<boolean> =>
    savingValues.current ? queueNewInput(savingValues.current) : validateAndSave()

  async function validateAndSave(): Promise<boolean> {
    fieldErrors.clear()
    if (errorFocus.reportIncompleteField()) return false
    if (fieldErrors.showFailedChecks()) {
      action.clearError()
      errorFocus.focusAfterRender()
      return false
    }
    savingValues.current = submittedValues
    const announceFormClosed = prepareAnnouncement()
    const hasWorked = await action.run('save', async () => {
      const record = await saveOrShowFieldErrors()
      const hasNewInput = storeSavedRecord(record)
      if (hasNewInput) return
      unsaved.discard()
      if (!onSaved || !unsaved.isFormOpen()) return
      onSaved(record)
      announceFormClosed()
    })
    if (savingValues.current === submittedValues) savingValues.current = null
    return hasWorked
  }

  async function saveOrShowFieldErrors(): Promise<Values> {
    try {
      return await unsaved.trackSave(saveAndWaitForTypingPause)
    } catch (failure) {
      const hasFieldErrors = fieldErrors.showServiceErrors(failure)
      const hasNewInput = inputStore.getState() !== submittedInput
      if (hasFieldErrors && !hasNewInput) errorFocus.focusAfterRender()
      queuedSubmits.cancelAll()
      throw failure
    }
  }

  async function saveAndWaitForTypingPause(): Promise<Values> {
    const submittedAt = performance.now()
    try {
      return await save(submittedValues, inputToSave, savedRecord)
    } finally {
      // Fields are read-only while a record is being created, and the form may then be cleared for
      // the next record. If the user is still typing, wait for a pause. Otherwise, the last letters
      // of the word would end up in the next record.
      if (createsRecord && document.activeElement?.hasAttribute('readonly'))
        await waitForTypingPause(submittedAt)
    }
  }

  /** Only keeps input that is newer than the save. Returns whether there is any. */
  function storeSavedRecord(record: Values): boolean {
    handleSaved(record, Object.keys(inputToSave))
    const newInput = getChangedFields(inputStore.getState(), submittedValues)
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
    submit,
    /**
     * Whether a save is running. Unlike `action.busy`, this is already true before the next render.
     * A second click or a typed letter can follow sooner.
     */
    isSaving: () => savingValues.current !== null,
    cancelQueuedSubmits: queuedSubmits.cancelAll,
  }
}
