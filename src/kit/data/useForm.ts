import { useCallback, useEffect, useEffectEvent, useRef, useState, type FormEvent } from 'react'
import { fieldErrors } from '../../lib/http.ts'
import { messageOf } from '../../lib/messageOf.ts'
import { usePanelAdapter } from '../context/usePanelAdapter.ts'
import { useTypedText } from '../context/useTypedText.ts'
import { alertUser } from '../ui/layers/ask.ts'
import { changedFields } from './changedFields.ts'
import { loadListsAgain } from './shownLists.ts'
import { isAborted, useAction } from './useAction.ts'

export interface Form<Values> {
  values: Values
  /**
   * Something differs from what is saved. Meanwhile news waits, and the app asks before the panel
   * goes.
   */
  dirty: boolean
  saving: boolean
  /** Why saving failed, in one sentence. What was typed stays. */
  error: string | null
  /** What the service says about single fields, until they change. */
  errors: { readonly [Name in keyof Values]?: string }
  /** The same function from drawing to drawing, as is the `onChange` of each field. */
  change: (values: Partial<Values>) => void
  /** Ties a field of the kit to its value: `<TextField label="Plate" {...form.field('plate')} />`. */
  field: <Name extends keyof Values & string>(name: Name) => FormField<Name, Values[Name]>
  /** `<form onSubmit={form.submit}>`; tells whether it worked. */
  submit: (event?: FormEvent) => Promise<boolean>
  /** Gives up what is typed, at once. "Cancel" asks nothing: `form.discard(); onClose()`. */
  discard: () => void
}

interface FormField<Name, Value> {
  field: Name
  value: Value
  error: string | undefined
  onChange: (value: Value) => void
}

interface FormOptions<Values> {
  /** What was typed there before, when the form has been away. */
  typed?: Partial<Values>
  /** Gets what is typed and neither sent nor given up when the form goes: the next one's `typed`. */
  keep?: (typed: Partial<Values>) => void
}

/**
 * What the user types into the fields of a record until it is saved:
 * `useForm(vehicle, async (typed) => { await saveVehicle(typed); await list.reload() })`. When
 * `save` ends, `saved` stands in the fields again: the record as it is now, or an empty one. It also
 * gets the fields that differ from what is saved, for a service that takes single ones.
 */
export function useForm<Values extends object>(
  saved: Values,
  save: (values: Values, changed: Partial<Values>) => unknown,
  { typed: before = {}, keep }: FormOptions<Values> = {},
): Form<Values> {
  const [typed, setTyped] = useState<Partial<Values>>(before)
  const [errors, setErrors] = useState<Form<Values>['errors']>({})
  // Its list would take the form away, and with it what is typed.
  const isRecordGone = useRef(false)
  const action = useAction(() => {
    isRecordGone.current = true
  })
  const values = { ...saved, ...typed }
  const changed = changedFields(typed, saved)
  const dirty = Object.keys(changed).length > 0
  const sent = useRef<Partial<Values> | null>(null)
  const text = useTypedText({ isHeld: () => dirty, isSent: () => typed === sent.current })
  usePanelAdapter({ dirty })
  const leave = useEffectEvent(() => {
    // What goes with its panel was given up when that closed.
    const isKept = text.isPanelOpen() && text.isHeld() && !text.isSent()
    keep?.(isKept ? changed : {})
  })
  useEffect(() => () => leave(), [])

  const change = useCallback((part: Partial<Values>) => {
    setTyped((known) => ({ ...known, ...part }))
    setErrors((known) => without(known, Object.keys(part)))
  }, [])
  const [changeOf] = useState(() => createFieldChanges(change))

  return {
    values,
    dirty,
    saving: action.busy,
    error: action.error,
    errors,
    change,
    field: (name) => ({
      field: name,
      value: values[name],
      error: errors[name],
      onChange: changeOf(name),
    }),
    submit(event) {
      event?.preventDefault()
      return action.run('save', async () => {
        setErrors({})
        sent.current = typed
        try {
          await save(values, changed)
        } catch (failure) {
          sent.current = null
          setErrors(fieldErrors(failure) as Form<Values>['errors'])
          if (!text.isInView()) {
            keep?.(changed)
            if (!isAborted(failure))
              alertUser(`Your last changes may not be saved. ${messageOf(failure)}`)
          }
          throw failure
        }
        // Whoever has typed on meanwhile keeps it.
        if (text.isSent()) text.giveUp()
        setTyped((now) => (now === typed ? {} : now))
      })
    },
    discard() {
      text.giveUp()
      action.clearError()
      setErrors({})
      setTyped({})
      if (isRecordGone.current) loadListsAgain()
      isRecordGone.current = false
    },
  }
}

/** The same function for a field from drawing to drawing: a key in another one doesn't draw it. */
function createFieldChanges<Values extends object>(change: (part: Partial<Values>) => void) {
  const changes: { [Name in keyof Values]?: (value: Values[Name]) => void } = {}
  return <Name extends keyof Values>(name: Name) =>
    (changes[name] ??= (value) => {
      const part: Partial<Values> = {}
      part[name] = value
      change(part)
    })
}

const without = <Part extends object>(known: Part, names: string[]) =>
  Object.fromEntries(Object.entries(known).filter(([name]) => !names.includes(name))) as Part
