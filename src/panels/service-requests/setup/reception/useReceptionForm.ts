import { useBegun, useForm } from '../../../../kit/data/index.ts'
import type { Settings } from '../../useSettings.ts'

/** A card of the reception settings. What is typed stays through every reading. */
export function useReceptionForm<Values extends object>(
  settings: Settings,
  saved: Values,
  toPatch: (values: Values) => object,
) {
  const { begun: revision, saving, follow } = useBegun(settings.data?.reception.revision ?? 0)
  const form = useForm(
    saved,
    saving(async (values: Values) => {
      await settings.save({ reception: { revision, ...toPatch(values) } })
      return values
    }),
  )
  follow(form)
  return form
}
