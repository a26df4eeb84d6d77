import { useLayoutEffect, useState } from 'react'
import { isConflict } from '../../lib/http.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { useForm, type FormOptions } from './useForm.ts'

/**
 * A form about a record whose versions the service compares:
 *
 *     const { form, base } = useRecordForm(latest, draftOf, (typed, lead) => saveLead(lead, typed))
 *
 * It stands on the record as it was when the user began to type, so that the service notices what
 * somebody else has saved since; once it has said so, the next press is about the latest. After a save
 * it stands on the record that `save` answers, else on the latest as soon as that is there.
 */
export function useRecordForm<Data, Values extends object>(
  latest: Data,
  valuesOf: (record: Data) => Values,
  save: (typed: Values, base: Data, changed: Partial<Values>) => Promise<Data | void>,
  options?: RecordFormOptions<Data, Values>,
) {
  const kept = options?.kept
  const [standing, set] = useState(() => {
    const isTyped = kept && Object.keys(kept.store.getState()).length > 0
    const before = isTyped ? (kept.base.getState() as Standing<Data> | undefined) : undefined
    return before ?? { base: latest, seen: latest, followsLatest: false }
  })
  const { base, seen, followsLatest } = standing
  useLayoutEffect(() => kept?.base.setState(standing, true), [kept, standing])
  const end = () => set((known) => ({ ...known, followsLatest: true }))
  const form = useForm(
    valuesOf(base),
    async (typed, changed) => {
      try {
        const record = await save(typed, base, changed)
        if (record === undefined) {
          end()
          return typed
        }
        set({
          base: record,
          seen: latest,
          followsLatest: options?.isUnversioned?.(record) ?? false,
        })
        return valuesOf(record)
      } catch (failure) {
        // Also what somebody has put back as it was before the last save is news by now. But where that
        // save isn't in the latest yet, as in that of a new record, it is no news.
        if (isConflict(failure))
          set(({ base, seen }) => ({
            base,
            seen: sameJsonContent(latest, seen) ? seen : base,
            followsLatest: true,
          }))
        throw failure
      }
    },
    options,
  )
  const isFree = followsLatest ? !form.saving : !form.dirty
  if (isFree && !sameJsonContent(latest, seen))
    set({ base: latest, seen: latest, followsLatest: false })
  return { form, base }
}

interface RecordFormOptions<Data, Values> extends FormOptions<Values> {
  /** `save` tells what is saved now, but not as which version: the next save is about the latest. */
  isUnversioned?: (record: Data) => boolean
}

interface Standing<Data> {
  base: Data
  /** The latest that it knows of: only another one is news. */
  seen: Data
  /** The next save is about the latest. */
  followsLatest: boolean
}
