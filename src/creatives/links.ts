import { useLoad } from '../kit/data/index.ts'
import type { SelectOption } from '../kit/ui/index.ts'
import { id, list, object, text, type Read } from '../lib/read.ts'
import { creativesApi } from './api.ts'
import { createDestinationsReader } from './destinations.ts'

const readLinkTarget = object({ id, name: text, title: text, label: text })
const readLinkTargets = createDestinationsReader(
  object({
    /** The companies. The service names them after the documents that designs are copied to. */
    document: list(readLinkTarget),
    project: list(readLinkTarget),
  }),
)

/** Loads the companies and projects that a video or a 3D prototype can be linked to. */
export function useCompanyAndProjectOptions() {
  const load = useLoad(
    ['links of creative work'],
    (signal) => creativesApi('destinations', null, { signal, read: readLinkTargets }),
    { reloadOn: ['companies', 'projects'] },
  )
  return {
    load,
    companies: load.data?.document.map(toSelectOption),
    projects: load.data?.project.map(toSelectOption),
  }
}

const toSelectOption = ({ id: value, name, title, label }: Read<typeof readLinkTarget>) => ({
  value,
  label: name || title || label,
})

/**
 * Returns the options of a select field for linking a company or project. If the user no longer has
 * access to the linked one, it stays selected, with the label `missingLabel`. `options` is
 * undefined until the list has loaded.
 */
export function getLinkSelectOptions(
  options: readonly SelectOption<number>[] | undefined,
  linkedId: number | null,
  missingLabel: string,
): SelectOption<number | null>[] {
  const isMissing = linkedId !== null && !options?.some(({ value }) => value === linkedId)
  return [
    { value: null, label: 'Unassigned' },
    ...(isMissing ? [{ value: linkedId, label: options ? missingLabel : 'Linked item' }] : []),
    ...(options ?? []),
  ]
}
