import type { KeptForms } from '../../../../kit/context/index.ts'
import { useForm } from '../../../../kit/data/index.ts'
import { deviceTimeZone } from '../../../../lib/time.ts'

/** For forms that outlast their section: they begin with what was sent from there last. */
export type SectionForms = ReturnType<typeof createSectionForms>

export function createSectionForms(siteId: number, kept: KeptForms) {
  let zone = deviceTimeZone() || 'UTC'
  return {
    kept: (name: string) => kept.get(`${name} ${siteId}`),
    /** The site's own, as soon as that is known. */
    timezone: () => zone,
    setTimezone(ofSite: string) {
      zone = ofSite
    },
    sent: new Map<string, object>(),
  }
}

/** An order that is as it was left when its section is opened again, and keeps what it has sent. */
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
