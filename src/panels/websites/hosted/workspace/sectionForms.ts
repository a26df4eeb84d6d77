import type { KeptForms } from '../../../../kit/context/index.ts'
import { useForm } from '../../../../kit/data/index.ts'
import { deviceTimeZone } from '../../../../lib/time.ts'

/**
 * Keeps the input of a site's forms while other sections are displayed. After a submit, a form
 * starts with the submitted values.
 */
export type SectionForms = ReturnType<typeof createSiteFormStore>

export function createSiteFormStore(siteId: number, keptForms: KeptForms) {
  let timeZone = deviceTimeZone() || 'UTC'
  return {
    getKeptForm: (name: string) => keptForms.get(`${name} ${siteId}`),
    /** The site's time zone, or the device's until the site's is known. */
    getTimeZone: () => timeZone,
    setTimezone(siteTimeZone: string) {
      timeZone = siteTimeZone
    },
    sentValues: new Map<string, object>(),
  }
}

/**
 * Like `useForm`, but keeps unsaved input while another section is displayed, and starts with the
 * values that were submitted last.
 */
export const useSectionForm = <Values extends object>(
  { getKeptForm, sentValues }: SectionForms,
  name: string,
  initialValues: Values,
  save: (values: Values) => Promise<unknown>,
) =>
  useForm(
    (sentValues.get(name) as Values | undefined) ?? initialValues,
    async (values) => {
      await save(values)
      sentValues.set(name, values)
      return values
    },
    { createsRecord: true, keptForm: getKeptForm(name) },
  )
