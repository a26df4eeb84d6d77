import { createStore } from 'zustand/vanilla'
import type { KeptForms } from '../../../../kit/context/index.ts'
import { useForm } from '../../../../kit/data/index.ts'
import { deviceTimeZone } from '../../../../lib/time.ts'

/** State that the forms in the sections of a site need after another section was displayed. */
export type SectionForms = ReturnType<typeof createSectionForms>

/** Identifies a message that the user has marked as spam. */
export interface SpamLabel {
  messageId: string | number
  /** Revision of the message after it was marked. */
  revision: number | string | null
}

export function createSectionForms(siteId: number, keptForms: KeptForms) {
  let defaultTimeZone = deviceTimeZone() || 'UTC'
  return {
    /** Returns the object that holds the unsaved input of a form. */
    getKeptForm: (name: string) => keptForms.getOrCreate(`${name} ${siteId}`),
    /** The values that were submitted last, by the name of the form. They are displayed again. */
    lastSubmittedValues: new Map<string, object>(),
    /**
     * The values of the last automation of each kind ("blog" or "event"). The same values can't be
     * submitted again, because this would create a duplicate.
     */
    lastCreatedAutomations: new Map<string, object>(),
    /** The message that was marked as spam last, so that this can be undone. */
    lastSpamLabel: createStore<{ label: SpamLabel | null }>(() => ({ label: null })),
    /** Time zone of new forms: the site's, or the device's until the site's has loaded. */
    getDefaultTimeZone: () => defaultTimeZone,
    setDefaultTimeZone(siteTimeZone: string) {
      defaultTimeZone = siteTimeZone
    },
  }
}

/**
 * Like `useForm`, but keeps unsaved input while another section is displayed, and starts with the
 * values that were submitted last.
 */
export const useSectionForm = <Values extends object>(
  { getKeptForm, lastSubmittedValues }: SectionForms,
  name: string,
  initialValues: Values,
  save: (values: Values) => Promise<unknown>,
) =>
  useForm(
    (lastSubmittedValues.get(name) as Values | undefined) ?? initialValues,
    async (values) => {
      await save(values)
      lastSubmittedValues.set(name, values)
      return values
    },
    { createsRecord: true, keptForm: getKeptForm(name) },
  )
