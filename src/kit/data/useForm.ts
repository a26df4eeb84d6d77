import { useEffectEvent, useLayoutEffect, useMemo } from 'react'
import type { Form, FormOptions } from './form.ts'
import { useActionRunner } from './useActionRunner.ts'
import { useFocusFirstError } from './useFocusFirstError.ts'
import { useFormErrors } from './useFormErrors.ts'
import { useFormSubmit, type SaveForm } from './useFormSubmit.ts'
import { useFormValues } from './useFormValues.ts'
import { useListReloadAfterFormClosed } from './useListReloadAfterFormClosed.ts'
import { useSaveTracker } from './useSaveTracker.ts'
import { useStableCallback } from './useStableCallback.ts'

/**
 * Holds the user's input for a record until it is saved:
 *
 *     const form = useForm(vehicle, (values) => saveVehicle(values), { onSaved: onClose })
 *
 * `save` returns the record as it is stored now, or an empty one if the form should then add
 * another record. Text that was typed during the save stays in the form as unsaved input. Close the
 * form in `onSaved`, not in `save`. For services that accept single fields, `save` also receives
 * the changed fields and the previously saved record.
 */
export function useForm<Values extends object>(
  loadedRecord: Values,
  save: SaveForm<Values>,
  options: FormOptions<Values> = {},
): Form<Values> {
  const {
    createsRecord = false,
    checks = {},
    today: todayFieldName,
    keptForm,
    canLeaveWhileSaving = false,
    question,
  } = options
  // The parts of the form. Each one uses those above it.
  const formValues = useFormValues(loadedRecord, todayFieldName, keptForm)
  // `input` contains only the fields that the user has changed, and `values` all fields.
  const { inputStore, input, hasInput, values } = formValues
  const fieldErrors = useFormErrors(checks, values)
  const errorFocus = useFocusFirstError(fieldErrors.showFirstErrorInForm)
  const unsaved = useSaveTracker(() => (hasInput ? [input] : []), {
    question,
    canLeaveWhileSaving,
    keptBy: keptForm?.keptBy,
    form: errorFocus.form,
  })
  const listReload = useListReloadAfterFormClosed(unsaved.isFormOpen)
  const action = useActionRunner(listReload.handleRecordNotFound)
  const { submit, isSaving, cancelQueuedSubmits } = useFormSubmit(save, options, {
    formValues,
    fieldErrors,
    errorFocus,
    unsaved,
    action,
  })

  // Checked after each render, because the saved value can change as well as the input.
  useLayoutEffect(() => {
    if (!action.busy) formValues.removeUnchangedInput()
  })

  const handleUnmount = useEffectEvent(() => {
    listReload.handleFormClosed()
    cancelQueuedSubmits()
  })
  useLayoutEffect(() => () => handleUnmount(), [])

  const change = useStableCallback((part: Partial<Values>) => {
    const isReadOnly = createsRecord && isSaving()
    if (isReadOnly) return
    inputStore.setState(part)
    fieldErrors.clearServiceErrors(Object.keys(part))
  })
  const getChangeHandler = useMemo(() => createFieldChangeHandlers(change), [change])

  const readOnly = createsRecord && action.busy
  return {
    values,
    dirty: hasInput,
    saving: action.busy,
    readOnly,
    error: fieldErrors.getFormMessage(action.error),
    errors: fieldErrors.byField,
    change,
    field: (name) => ({
      assistantFieldName: name,
      value: values[name],
      error: fieldErrors.byField[name],
      onChange: getChangeHandler(name),
      ...(readOnly && { readOnly: true }),
    }),
    submit(event) {
      event?.preventDefault()
      errorFocus.rememberSubmittedForm(event)
      return submit()
    },
    discard() {
      unsaved.discard()
      action.clearError()
      fieldErrors.clear()
      inputStore.setState({}, true)
      listReload.handleFormClosed()
    },
    confirmDiscard: unsaved.confirmDiscard,
  }
}

/**
 * Returns a function that returns the `onChange` of a field. For each field, this is always the same
 * function, so that typing in one field doesn't re-render the others.
 */
function createFieldChangeHandlers<Values extends object>(change: (part: Partial<Values>) => void) {
  const handlers: { [Name in keyof Values]?: (value: Values[Name]) => void } = {}
  return <Name extends keyof Values>(name: Name) =>
    (handlers[name] ??= (value) => {
      const part: Partial<Values> = {}
      part[name] = value
      change(part)
    })
}
