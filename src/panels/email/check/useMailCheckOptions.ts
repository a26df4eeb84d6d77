import { useRef, useState } from 'react'
import { useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { NO_OPTIONS, type CheckOptions } from './checkOptions.ts'

const TEXT_CRITERIA = ['subject', 'email', 'name', 'topic', 'description'] as const

/**
 * Holds the options of the next mail check. They stay in the form after a check has started. Text
 * that no check has used yet counts as unsaved input.
 */
export function useMailCheckOptions() {
  const [options, setOptions] = useState(NO_OPTIONS)
  const lastSubmittedOptions = useRef(NO_OPTIONS)
  const hasUnsubmittedText = () =>
    TEXT_CRITERIA.some(
      (name) => options[name] !== '' && options[name] !== lastSubmittedOptions.current[name],
    )
  // Pass a function, because a change of the ref doesn't re-render this component.
  const unsaved = useUnsavedWorkTracker(() => (hasUnsubmittedText() ? options : null))

  return {
    options,
    changeOptions: (changes: Partial<CheckOptions>) =>
      setOptions((current) => ({ ...current, ...changes })),
    resetOptions: () => setOptions(NO_OPTIONS),
    /**
     * Keeps text that no check has used yet, but resets the folders, because they belong to the
     * previous account.
     */
    resetOptionsForOtherAccount: () =>
      setOptions(
        hasUnsubmittedText() ? { ...options, folderMode: 'saved', folders: [] } : NO_OPTIONS,
      ),
    /**
     * Runs the request that starts a check with these options. If it succeeds, their text no longer
     * counts as unsaved.
     */
    async trackSubmittedText<Result>(startCheck: () => Promise<Result>): Promise<Result> {
      const result = await unsaved.trackSave(startCheck)
      lastSubmittedOptions.current = options
      return result
    },
  }
}
