import { useState } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import { RequestError } from '../../../../lib/http.ts'
import type { Settings } from '../../useSettings.ts'

/**
 * A card of the reception settings. What is typed stays through every reading, with the revision that
 * it began from; once the service has refused that one, the next press is laid over the newest.
 */
export function useReceptionForm<Values extends object>(
  settings: Settings,
  saved: Values,
  toPatch: (values: Values) => object,
) {
  const latest = settings.data?.reception?.revision ?? 0
  const [began, setBegan] = useState(latest)
  const follow = async () => setBegan((await settings.load.current()).reception?.revision ?? 0)
  const form = useForm(saved, async (values) => {
    try {
      await settings.save({ reception: { revision: began, ...toPatch(values) } })
    } catch (failure) {
      if (failure instanceof RequestError && failure.status === 409) {
        await settings.readAnew()
        await follow()
      }
      throw failure
    }
    // What was typed meanwhile goes on from here: its own save is no change by somebody else.
    void follow().catch(() => {})
  })
  if (!form.dirty && began !== latest) setBegan(latest)
  return form
}
