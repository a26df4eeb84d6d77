import type { KeptForms } from '../../../../kit/context/index.ts'
import { useForm } from '../../../../kit/data/index.ts'
import { deviceTimeZone } from '../../../../lib/time.ts'

/**
 * Keeps the forms of a site while other sections are displayed. They begin with the values that
 * were sent last.
 */
export type SectionForms = ReturnType<typeof createSectionForms>

export function createSectionForms(siteId: number, kept: KeptForms) {
  let zone = deviceTimeZone() || 'UTC'
  return {
    kept: (name: string) => kept.get(`${name} ${siteId}`),
    /** The site's time zone, or the device's until the site's is known. */
    timezone: () => zone,
    setTimezone(ofSite: string) {
      zone = ofSite
    },
    sent: new Map<string, object>(),
  }
}

/**
 * A form that keeps its input while another section is displayed, and its values after they were
 * sent.
 */
export const useSectionForm = <Values extends object>(
  { kept, sent }: SectionForms,
  name: string,
  blank: Values,
  save: (values: Values) => Promise<unknown>,
) =>
  useForm(
    (sent.get(name) as Values | undefined) ?? blank,
    async (values) => {
      await save(values)
      sent.set(name, values)
      return values
    },
    { adds: true, kept: kept(name) },
  )
