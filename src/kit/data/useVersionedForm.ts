import { useLayoutEffect, useState } from 'react'
import { isConflictError } from '../../lib/http.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { KeptForm } from '../context/keptForms.ts'
import type { FormOptions } from './form.ts'
import { useForm } from './useForm.ts'

/**
 * The versions of the record that a form uses. For example, the user saves version 2:
 *
 *                                latest    base    ignoredLatest
 *     version 1 is displayed     1         1       1
 *     version 2 is saved         1         2       1
 *     version 2 has loaded       2         2       2
 *
 * Without `ignoredLatest`, the form would return to version 1 after the save.
 */
interface Versions<Data> {
  /** The version that the user is editing. Saves are based on it. */
  base: Data
  /**
   * Whether the service has a newer version than `base`: after a conflict, and after a save that
   * didn't return the new version. `base` is then replaced as soon as that version has loaded, even
   * if the form has unsaved input.
   */
  isBaseOutdated: boolean
  /**
   * A loaded record that isn't newer than `base`. The form ignores `latest` as long as it has this
   * content.
   */
  ignoredLatest: Data
}

interface VersionedFormOptions<Data, Values> extends FormOptions<Values> {
  /**
   * Returns whether the record that `save` has returned is missing its new version. If so, the next
   * save is based on the latest loaded record.
   */
  isUnversioned?: (record: Data) => boolean
}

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
  const [versions, setVersions] = useState(
    () => getKeptVersions<Data>(keptForm) ?? startWithVersion(latest),
  )
  useLayoutEffect(() => keptForm?.recordVersions.setState(versions, true), [keptForm, versions])
  const { base, isBaseOutdated, ignoredLatest } = versions

  async function saveAndUpdateVersions(values: Values, changed: Partial<Values>): Promise<Values> {
    try {
      const record = await save(values, base, changed)
      if (record === undefined) {
        setVersions((current) => ({ ...current, isBaseOutdated: true }))
        return values
      }
      setVersions({
        base: record,
        isBaseOutdated: options?.isUnversioned?.(record) ?? false,
        // `latest` is from the render in which the save started, so it's older than `record`.
        ignoredLatest: latest,
      })
      return getValues(record)
    } catch (failure) {
      if (isConflictError(failure))
        setVersions((current) => getVersionsAfterConflict(current, latest))
      throw failure
    }
  }

  const form = useForm(getValues(base), saveAndUpdateVersions, options)
  const canReplaceBase = isBaseOutdated ? !form.saving : !form.dirty
  const shouldSwitchToLatest = canReplaceBase && !sameJsonContent(latest, ignoredLatest)
  if (shouldSwitchToLatest) setVersions(startWithVersion(latest))
  return { form, base }
}

const startWithVersion = <Data>(record: Data): Versions<Data> => ({
  base: record,
  isBaseOutdated: false,
  ignoredLatest: record,
})

/** Returns the versions from the last time that the form was displayed, if it still has input. */
function getKeptVersions<Data>(keptForm: KeptForm | undefined): Versions<Data> | undefined {
  const hasKeptInput = keptForm && Object.keys(keptForm.store.getState()).length > 0
  return hasKeptInput
    ? (keptForm.recordVersions.getState() as Versions<Data> | undefined)
    : undefined
}

/**
 * Makes the form switch to the other user's version as soon as it has loaded. For example, the user
 * has saved version 2 (`base`), and the next save fails because someone else has saved version 3.
 */
function getVersionsAfterConflict<Data>(
  { base, ignoredLatest }: Versions<Data>,
  latest: Data,
): Versions<Data> {
  const hasLatestChanged = !sameJsonContent(latest, ignoredLatest)
  // `latest` is still version 1, which the form already ignores.
  if (!hasLatestChanged) return { base, isBaseOutdated: true, ignoredLatest }
  // `latest` is version 2 or 3. Ignore version 2, because it's the user's own.
  return { base, isBaseOutdated: true, ignoredLatest: base }
}
