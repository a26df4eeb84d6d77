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
import type { Unsaved } from './useSaveTracker.ts'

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
 * Handles the submits of a form. For example, the user submits "Van", changes it to "Red van" during
 * the save, and submits again:
 *
 * 1. `validateAndSave` runs the checks and saves "Van".
 * 2. `queueNewInput` lets the second submit wait for the end of this save.
 * 3. The service responds. `storeSavedRecord` keeps "Red van" as unsaved input, so `onSaved` isn't
 *    called yet.
 * 4. `queuedSubmits` calls `validateAndSave` again, which saves "Red van". There is no newer input,
 *    so `onSaved` is called.
 */
export function useFormSubmit<Values extends object>(
  save: SaveForm<Values>,
  { createsRecord = false, onSaved }: FormOptions<Values>,
  { formValues, fieldErrors, errorFocus, unsaved, action }: FormParts<Values>,
) {
  // A save continues with the values of the render in which the user has submitted them. Only
  // `getCurrentInput` returns what the user has typed since.
  const { values: submittedValues, input: submittedInput, inputToSave, savedRecord } = formValues
  const { inputStore, hasInput, handleSaved } = formValues
  const getCurrentInput = () => inputStore.getState()
  /** The values that are being saved, or null. */
  const valuesBeingSaved = useRef<Values | null>(null)
  // This calls the `validateAndSave` of the render after the save, which has the newer input.
  const queuedSubmits = useQueuedSubmits(action.busy, () => !hasInput || validateAndSave())
  const prepareAnnouncement = useFormClosedAnnouncement(errorFocus.form)

  const submit = (): Promise<boolean> =>
    valuesBeingSaved.current ? queueNewInput(valuesBeingSaved.current) : validateAndSave()

  async function validateAndSave(): Promise<boolean> {
    fieldErrors.clear()
    if (errorFocus.reportIncompleteField()) return false
    if (fieldErrors.showFailedChecks()) {
      action.clearError()
      errorFocus.focusAfterRender()
      return false
    }
    valuesBeingSaved.current = submittedValues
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
    valuesBeingSaved.current = null
    return hasWorked
  }

  async function saveOrShowFieldErrors(): Promise<Values> {
    try {
      return await unsaved.trackSave(saveAndWaitForTypingPause)
    } catch (failure) {
      const hasFieldErrors = fieldErrors.showServiceErrors(failure)
      const hasNewInput = getCurrentInput() !== submittedInput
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
    const newInput = getChangedFields(getCurrentInput(), submittedValues)
    inputStore.setState(newInput, true)
    return Object.keys(newInput).length > 0
  }

  /**
   * Handles a second submit during a save. If the user has changed the input since the save
   * started, it's saved again afterwards. Otherwise, the submit was a double click, and is ignored.
   */
  async function queueNewInput(sentValues: Values): Promise<boolean> {
    const newInput = getChangedFields(getCurrentInput(), sentValues)
    if (createsRecord || Object.keys(newInput).length === 0) return false
    try {
      // Track the new input as being saved from now on, so that the user isn't asked about it.
      await unsaved.trackSave(async () => {
        const hasWorked = await queuedSubmits.waitForNextSave()
        // Reject without a message, because the failed save has already shown its error.
        if (!hasWorked) throw new RequestError('', 'aborted')
      })
      return true
    } catch {
      return false
    }
  }

  return {
    submit,
    /**
     * Whether a save is running. Unlike `action.busy`, this is already true before the next render.
     * A second click or a typed letter can follow sooner.
     */
    isSaving: () => valuesBeingSaved.current !== null,
    cancelQueuedSubmits: queuedSubmits.cancelAll,
  }
}
