import { creativesApi, loadAllPages } from '../../api.ts'
import { readDesignSummaries } from '../../document/readDesign.ts'
import type { DesignSummary } from '../../document/records.ts'

export const loadDesigns = (signal: AbortSignal) => loadDesignList('designs', signal)
export const loadArchivedDesigns = (signal: AbortSignal) =>
  loadDesignList('designs?archived=1', signal)

async function loadDesignList(path: string, signal: AbortSignal): Promise<DesignSummary[]> {
  const { designs } = await loadAllPages(creativesApi, path, 'designs', signal)
  return readDesignSummaries(designs)
}
