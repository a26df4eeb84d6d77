import { useEffect } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import { deviceTimeZone } from '../../../../lib/time.ts'

/** What is typed into forms that outlast their section, and what was sent from there last. */
export type KeptForms = ReturnType<typeof createKeptForms>

export function createKeptForms() {
  const typed = new Map<string, object>()
  const sent = new Map<string, object>()
  let zone = deviceTimeZone() || 'UTC'
  return {
    /** The site's own, as soon as that is known. */
    timezone: () => zone,
    setTimezone(ofSite: string) {
      zone = ofSite
    },
    typed,
    sent,
    /** Something is typed whose form isn't there now. */
    isHeld: () => [...typed.values()].some((fields) => Object.keys(fields).length > 0),
  }
}

type Save<Values> = (values: Values) => Promise<unknown>

/** A form that is as it was left when its section is opened again, and keeps what it has sent. */
export function useKeptForm<Values extends object>(
  forms: KeptForms,
  name: string,
  blank: Values,
  save: Save<Values>,
) {
  const form = useForm(
    (forms.sent.get(name) as Values | undefined) ?? blank,
    async (values) => {
      await save(values)
      forms.sent.set(name, values)
      return values
    },
    {
      typed: (forms.typed.get(name) ?? {}) as Partial<Values>,
      keep: (typed) => void forms.typed.set(name, typed),
    },
  )
  // From here on the form holds it.
  useEffect(() => void forms.typed.delete(name), [forms, name])
  return form
}
