import { useState } from 'react'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { isOutdated } from './shownLists.ts'
import type { Form } from './useForm.ts'

/**
 * The record as it was when the user began to change it. It stays while something is typed, so that
 * the service notices what somebody else has saved since. Once it has said so, the next press is
 * about the latest record:
 *
 *     const { begun: lead, saving, follow } = useBegun(latest)
 *     const form = useForm(draftOf(lead), saving((typed) => saveLead(lead, typed)))
 *     follow(form)
 */
export function useBegun<Data>(latest: Data) {
  const [{ begun, isOver }, set] = useState({ begun: latest, isOver: false })
  const end = () => set((known) => ({ ...known, isOver: true }))
  return {
    begun,
    /** Looks at what comes of a save. */
    saving:
      <Args extends unknown[], Result>(save: (...args: Args) => Promise<Result>) =>
      async (...args: Args): Promise<Result> => {
        try {
          const result = await save(...args)
          end()
          return result
        } catch (failure) {
          if (isOutdated(failure)) end()
          throw failure
        }
      },
    follow({ dirty, saving }: Pick<Form<object>, 'dirty' | 'saving'>) {
      const isFree = isOver ? !saving : !dirty
      if (isFree && !sameJsonContent(latest, begun)) set({ begun: latest, isOver: false })
    },
  }
}
