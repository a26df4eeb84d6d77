import { mergeWorkbenchEntries } from './mergeEntries.ts'
import type { WorkbenchEntry } from './record.ts'

type Entries = readonly WorkbenchEntry[]

export interface WorkbenchSections {
  outputs: Entries
  files: Entries
  memory: Entries
  web: Entries
  /** Steps of the work, oldest first. */
  steps: Entries
}

/** Merges lists of workbench entries, and sorts them into the sections of the workbench. */
export function getWorkbenchSections(...lists: Entries[]): WorkbenchSections {
  const mergedEntries = mergeWorkbenchEntries(...lists)
  // Only now add the sources, so that those of replaced entries are left out. This needs a second
  // merge, because a source can also have its own entry.
  const sources = mergedEntries.flatMap((entry) => entry.sources ?? [])
  const entries = mergeWorkbenchEntries(mergedEntries, sources)
  const steps = entries.filter(({ kind }) => kind === 'step')
  const operationIdsOfSteps = new Set(steps.map((step) => step.operation_id).filter(Boolean))
  // Saved copies of web pages don't count as files.
  const isFile = ({ kind, source_group }: WorkbenchEntry) =>
    kind === 'file' || (kind === 'artifact' && source_group !== 'web')
  // Only list an operation if none of its steps are listed. Its `source_id` is the operation's ID.
  const isStep = ({ kind, source_id }: WorkbenchEntry) =>
    kind === 'step' || (kind === 'operation' && !operationIdsOfSteps.has(source_id))
  return {
    outputs: entries.filter(({ relation }) => relation === 'output'),
    files: entries.filter((entry) => isFile(entry) && entry.relation !== 'output'),
    memory: entries.filter(({ kind }) => kind === 'memory'),
    web: removeDuplicatePages(entries.filter(({ kind }) => kind === 'web')),
    steps: entries.filter(isStep),
  }
}

function removeDuplicatePages(pages: Entries): Entries {
  const seen = new Set<string>()
  return pages.filter(({ url, source_id: source }) => {
    const address = url || source
    if (seen.has(address)) return false
    seen.add(address)
    return true
  })
}
