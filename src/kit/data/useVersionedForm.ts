import { useLayoutEffect, useState } from 'react'
import { isConflictError } from '../../lib/http.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { KeptForm } from '../context/keptForms.ts'
import type { FormOptions } from './form.ts'
import { useForm } from './useForm.ts'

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
   * A loaded record that isn't newer than `base`. If `latest` differs from it, a newer version has
   * loaded.
   */
  knownLatest: Data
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
  const { base, isBaseOutdated, knownLatest } = versions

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
        knownLatest: latest,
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
  const shouldSwitchToLatest = canReplaceBase && !sameJsonContent(latest, knownLatest)
  if (shouldSwitchToLatest) setVersions(startWithVersion(latest))
  return { form, base }
}

const startWithVersion = <Data>(record: Data): Versions<Data> => ({
  base: record,
  isBaseOutdated: false,
  knownLatest: record,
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
 * has saved version 2, and the next save fails because someone else has saved version 3:
 *
 * - If `latest` is still version 1 (`knownLatest`), the form waits until it changes.
 * - If it has changed, it can be version 2 or 3. The form only switches to version 3, because version
 *   2 is `base`, which becomes `knownLatest`.
 */
function getVersionsAfterConflict<Data>(
  { base, knownLatest }: Versions<Data>,
  latest: Data,
): Versions<Data> {
  const hasLatestChanged = !sameJsonContent(latest, knownLatest)
  return { base, isBaseOutdated: true, knownLatest: hasLatestChanged ? base : knownLatest }
}
