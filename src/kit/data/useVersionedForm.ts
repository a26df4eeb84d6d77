import { useLayoutEffect, useState } from 'react'
import { isConflictError } from '../../lib/http.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { FormOptions } from './form.ts'
import { useForm } from './useForm.ts'

/**
 * A form for records whose versions are compared by the service:
 *
 *     const save = (values, lead) => saveLead(lead, values)
 *     const { form, base } = useVersionedForm(latest, createDraft, save)
 *
 * It saves over the version that the user began with (`base`), so that the service can detect
 * changes by others. After such a conflict, the next save is based on the latest version. After a
 * successful save, `base` is the record that `save` has returned, or else the latest one as soon as
 * it has loaded.
 */
export function useVersionedForm<Data, Values extends object>(
  latest: Data,
  getValues: (record: Data) => Values,
  save: (values: Values, base: Data, changed: Partial<Values>) => Promise<Data | void>,
  options?: VersionedFormOptions<Data, Values>,
) {
  const keptForm = options?.keptForm
  const [versions, setVersions] = useState(() => {
    const hasKeptInput = keptForm && Object.keys(keptForm.store.getState()).length > 0
    const keptVersions = hasKeptInput
      ? (keptForm.base.getState() as Versions<Data> | undefined)
      : undefined
    return keptVersions ?? { base: latest, seen: latest, followsLatest: false }
  })
  const { base, seen, followsLatest } = versions
  useLayoutEffect(() => keptForm?.base.setState(versions, true), [keptForm, versions])
  const switchToLatestVersion = () =>
    setVersions((current) => ({ ...current, followsLatest: true }))
  const form = useForm(
    getValues(base),
    async (values, changed) => {
      try {
        const record = await save(values, base, changed)
        if (record === undefined) {
          switchToLatestVersion()
          return values
        }
        setVersions({
          base: record,
          seen: latest,
          followsLatest: options?.isUnversioned?.(record) ?? false,
        })
        return getValues(record)
      } catch (failure) {
        // After a conflict, the form switches to the newer record as soon as it has loaded, which
        // is when `latest` differs from `seen`. If they already differ, the reason may be our own
        // last save, so compare with the result of that save (`base`) instead.
        if (isConflictError(failure))
          setVersions(({ base, seen }) => ({
            base,
            seen: sameJsonContent(latest, seen) ? seen : base,
            followsLatest: true,
          }))
        throw failure
      }
    },
    options,
  )
  const canReplaceBase = followsLatest ? !form.saving : !form.dirty
  if (canReplaceBase && !sameJsonContent(latest, seen))
    setVersions({ base: latest, seen: latest, followsLatest: false })
  return { form, base }
}

interface VersionedFormOptions<Data, Values> extends FormOptions<Values> {
  /**
   * Returns whether the record that `save` has returned is missing its new version. If so, the next
   * save is based on the latest loaded record.
   */
  isUnversioned?: (record: Data) => boolean
}

interface Versions<Data> {
  base: Data
  /**
   * The loaded record that the form already knows. If `latest` differs from it, a changed record
   * has been loaded since.
   */
  seen: Data
  /**
   * Whether `base` is replaced as soon as a newer record has loaded, even if the form has unsaved
   * input. This is the case after a conflict, and after a save that didn't return the new version.
   */
  followsLatest: boolean
}
