import { useAction, useAlertIfLeft } from '../../kit/data/index.ts'
import { messageOf } from '../../lib/messageOf.ts'

/**
 * What is taken out of a campaign goes at the press, and one looks at something else: why it has failed
 * is told there, too.
 */
export function useRemovals() {
  const { run, ...action } = useAction()
  const tellIfLeft = useAlertIfLeft()
  return {
    ...action,
    /** `record` is for who has left: in its place the reason stands with it. */
    remove: (name: string, record: string, work: () => Promise<unknown>) =>
      run(name, async () => {
        try {
          await work()
        } catch (failure) {
          tellIfLeft(`${record}: ${messageOf(failure)}`)
          throw failure
        }
      }),
  }
}
