import { useAction, useOrTell } from '../../kit/data/index.ts'

/**
 * What is taken out of a campaign goes at the press, and one looks at something else: why it has failed
 * is told there, too.
 */
export function useRemovals() {
  const { run, ...action } = useAction()
  const orTell = useOrTell()
  return {
    ...action,
    /** `record` is for who has left: in its place the reason stands with it. */
    remove: (name: string, record: string, work: () => Promise<unknown>) =>
      run(name, () => orTell(record, work)),
  }
}
