import { useVersionedForm } from '../../../../kit/data/index.ts'
import type { Settings } from '../../useServiceRequestSettings.ts'

/** A form for one part of the reception settings. Its input is kept when the settings reload. */
export function useReceptionSettingsForm<Values extends object>(
  settings: Settings,
  savedValues: Values,
  getRequestFields: (values: Values) => object,
) {
  const { form } = useVersionedForm(
    settings.data?.reception.revision ?? 0,
    () => savedValues,
    (values, revision) => settings.save({ reception: { revision, ...getRequestFields(values) } }),
  )
  return form
}
