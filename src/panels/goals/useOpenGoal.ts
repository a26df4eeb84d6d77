import { useEffect, useRef, useState } from 'react'
import { useAction, useForm, useStableCallback, type Checks } from '../../kit/data/index.ts'
import type { OwnHost } from '../../kit/panels/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import { RequestError } from '../../lib/http.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { Goal } from './records.ts'
import type { Goals } from './useGoals.ts'

/** Remembers what is typed in a form by now; the answer gives up that alone. */
type PrepareDiscard = () => () => void

/**
 * One goal and what is done with it. Its forms tell by name whether they hold text: whatever an
 * action doesn't save is asked about first, and is empty afterwards. What is typed meanwhile stays.
 */
export function useOpenGoal(
  goal: Goal,
  goals: Goals,
  host: OwnHost<'goals'>,
  toast: (text: string) => void,
) {
  const action = useAction()
  const typed = useRef(new Map<string, PrepareDiscard>())
  const [held, setHeld] = useState<readonly string[]>([])
  /** The forms whose text is on its way: no other action gives it up. */
  const saving = useRef(new Set<string>())

  /** Does something that saves the text of the form `saves`, or none. */
  async function write<Result>(work: () => Promise<Result>, saves = ''): Promise<Result> {
    saving.current.add(saves)
    try {
      const others = [...typed.current].filter(([name]) => !saving.current.has(name))
      if (others.length > 0 && !confirmAction(DISCARD_OTHERS))
        throw new RequestError('Nothing was changed.', 'aborted')
      const discards = others.map(([name, prepareDiscard]) => [name, prepareDiscard()] as const)
      const result = await work()
      for (const [name, discard] of discards) if (!saving.current.has(name)) discard()
      return result
    } finally {
      saving.current.delete(saves)
    }
  }
  const act = (name: string, fields?: object, saves?: string) =>
    write(async () => {
      const message = await goals.act(name, fields)
      toast(message)
      return message
    }, saves)

  return {
    goal,
    host,
    action,
    write,
    act,
    enqueue: goals.enqueue,
    reload: goals.reload,
    /** A button that does one thing. */
    runAction: (name: string, fields?: object, then?: () => void) =>
      void action.run(name, async () => {
        await act(name, fields)
        then?.()
      }),
    /** Shows it while it is being saved. */
    runOptimistic: (name: string, fields: object, change: (goal: Goal) => Goal) =>
      void action.run(`${name} ${JSON.stringify(fields)}`, () =>
        goals.record.changeOptimistically(() => act(name, fields), change),
      ),
    isTyped: held.length > 0,
    registerUnsaved: useStableCallback((name: string, prepare: PrepareDiscard | null) => {
      if (prepare) typed.current.set(name, prepare)
      else typed.current.delete(name)
      setHeld([...typed.current.keys()])
    }),
    ask: host.askBeside,
    openPlan: (focusPlanId: number) => host.open('plans', { focusPlanId }),
  }
}

export type OpenGoal = ReturnType<typeof useOpenGoal>

const DISCARD_OTHERS = 'Save this change and discard the other unsaved edits on this goal?'

/** A form in an open goal. */
export function useGoalForm<Values extends object>(
  { registerUnsaved }: OpenGoal,
  name: string,
  saved: Values,
  save: (values: Values) => unknown,
  options: { checks?: Checks<Values>; onSaved?: () => void } = {},
) {
  const form = useForm(
    saved,
    async (values) => {
      await save(values)
      // By then the goal says what is saved; what only adds is empty again.
      return saved
    },
    options,
  )
  const { dirty } = form
  const discardIfSame = useStableCallback((known: Values) => {
    if (sameJsonContent(form.values, known)) form.discard()
  })
  const prepareDiscard = useStableCallback(() => {
    const known = form.values
    return () => discardIfSame(known)
  })
  useEffect(() => {
    if (!dirty) return undefined
    registerUnsaved(name, prepareDiscard)
    return () => registerUnsaved(name, null)
  }, [dirty, name, registerUnsaved, prepareDiscard])
  return form
}
