import { useLoad } from '../kit/data/index.ts'
import type { SelectOption } from '../kit/ui/index.ts'
import { id, list, record, text } from '../lib/read.ts'
import { creativesApi } from './api.ts'
import { destinations } from './destinations.ts'

const readPlace = record({ id, name: text, title: text, label: text })
const readPlaces = destinations(record({ document: list(readPlace), project: list(readPlace) }))

/** The companies and projects that a video or a 3D prototype can be linked to. */
export function useLinks() {
  const load = useLoad(
    ['links of creative work'],
    (signal) => creativesApi('destinations', null, { signal, read: readPlaces }),
    { reloadOn: ['companies', 'projects'] },
  )
  const optionsOf = (kind: 'document' | 'project') =>
    load.data?.[kind].map(({ id: value, name, title, label }) => ({
      value,
      label: name || title || label,
    }))
  return { load, companies: optionsOf('document'), projects: optionsOf('project') }
}

/**
 * Options of a select field for links. A linked item that this user can no longer see stays
 * selected, with the label `missing`. `offered` is undefined until the list has loaded.
 */
export function linkOptions(
  offered: readonly SelectOption<number>[] | undefined,
  linked: number | null,
  missing: string,
): SelectOption<number | null>[] {
  const isMissing = linked !== null && !offered?.some(({ value }) => value === linked)
  return [
    { value: null, label: 'Unassigned' },
    ...(isMissing ? [{ value: linked, label: offered ? missing : 'Linked item' }] : []),
    ...(offered ?? []),
  ]
}
