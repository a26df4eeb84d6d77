import { useRef, useState } from 'react'
import { useForm } from '../../../kit/data/index.ts'
import { RequestError } from '../../../lib/http.ts'
import { clonePage, NEW_CLONE, splitLocations } from './clonePage.ts'

const INCOMPLETE = 'Choose a source page and at least one target location.'

interface CloneQuestion {
  question: string
  /** The page that the user wants to copy. */
  sourceId: number | undefined
}

/**
 * Holds the input for copying a page. If its layout can't be copied, the service asks whether to
 * write new pages with a standard layout instead. `submit({ allowsStandardLayout: true })` agrees,
 * and submits the same input again.
 */
export function useClonePageForm(siteId: number | string, onCloned: (message: string) => unknown) {
  const [cloneQuestion, setCloneQuestion] = useState<CloneQuestion | null>(null)
  const [isDone, setDone] = useState(false)
  /** Set right before the form submits, because its save function only gets the form's values. */
  const allowsStandardLayout = useRef(false)
  const form = useForm(
    NEW_CLONE,
    async (clone) => {
      const result = await clonePage(siteId, clone, {
        allowsStandardLayout: allowsStandardLayout.current,
      })
      if ('question' in result) {
        setCloneQuestion({ question: result.question, sourceId: clone.source?.id })
        // Nothing was saved. With an "aborted" error, the input still counts as unsaved, but no error
        // message is shown.
        throw new RequestError(result.question, 'aborted')
      }
      setCloneQuestion(null)
      setDone(true)
      await onCloned(result.message)
      return clone
    },
    {
      checks: {
        source: (source) => !source && INCOMPLETE,
        locations: (locations, clone) =>
          clone.source !== null && splitLocations(locations).length === 0 && INCOMPLETE,
      },
    },
  )
  const isAboutSelectedPage = cloneQuestion?.sourceId === form.values.source?.id
  return {
    form,
    /** The question of the service, unless the user has selected another page since. */
    question: cloneQuestion && isAboutSelectedPage ? cloneQuestion.question : null,
    dismissQuestion: () => setCloneQuestion(null),
    /**
     * Whether the copies were created. The button then stays disabled until the user changes the
     * form, so that another click can't create the same copies again.
     */
    isDone,
    async submit(options: { allowsStandardLayout: boolean }) {
      // Ignore clicks during a save. Otherwise, the form would submit again right after it, with
      // newer input.
      if (form.saving) return
      allowsStandardLayout.current = options.allowsStandardLayout
      await form.submit()
    },
  }
}
