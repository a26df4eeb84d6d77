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
   * The loaded record that the form already knows. If `latest` differs from it, a changed record
   * has been loaded since.
   */
  knownLatest: Data
  /**
   * Whether `base` is replaced as soon as a changed record has loaded, even if the form has unsaved
   * input. This is the case after a conflict, and after a save that didn't return the new version.
   */
  followsLatest: boolean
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
  const { base, knownLatest, followsLatest } = versions

  async function saveAndUpdateVersions(values: Values, changed: Partial<Values>): Promise<Values> {
    try {
      const record = await save(values, base, changed)
      if (record === undefined) {
        setVersions((current) => ({ ...current, followsLatest: true }))
        return values
      }
      setVersions({
        base: record,
        knownLatest: latest,
        followsLatest: options?.isUnversioned?.(record) ?? false,
      })
      return getValues(record)
    } catch (failure) {
      if (isConflictError(failure))
        setVersions((current) => getVersionsAfterConflict(current, latest))
      throw failure
    }
  }

  const form = useForm(getValues(base), saveAndUpdateVersions, options)
  const canReplaceBase = followsLatest ? !form.saving : !form.dirty
  if (canReplaceBase && !sameJsonContent(latest, knownLatest)) setVersions(startWithVersion(latest))
  return { form, base }
}

const startWithVersion = <Data>(record: Data): Versions<Data> => ({
  base: record,
  knownLatest: record,
  followsLatest: false,
})

/** Returns the versions from the last time that the form was displayed, if it still has input. */
function getKeptVersions<Data>(keptForm: KeptForm | undefined): Versions<Data> | undefined {
  const hasKeptInput = keptForm && Object.keys(keptForm.store.getState()).length > 0
  return hasKeptInput
    ? (keptForm.recordVersions.getState() as Versions<Data> | undefined)
    : undefined
}

/** Makes the form switch to the other user's version as soon as it has loaded. */
function getVersionsAfterConflict<Data>(
  { base, knownLatest }: Versions<Data>,
  latest: Data,
): Versions<Data> {
  // If a changed record has loaded already, it may be the other user's version, or only the result of
  // our own last save. That result is `base`, so compare with it from now on.
  const hasNewLatest = !sameJsonContent(latest, knownLatest)
  return { base, knownLatest: hasNewLatest ? base : knownLatest, followsLatest: true }
}
