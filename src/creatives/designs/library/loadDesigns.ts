import { creativesApi, loadAllPages } from '../../api.ts'
import { readDesigns } from '../../document/readDesign.ts'
import type { DesignSummary } from '../../document/records.ts'

export async function loadDesigns(signal: AbortSignal): Promise<DesignSummary[]> {
  const { designs } = await loadAllPages(creativesApi, 'designs', 'designs', signal)
  return readDesigns(designs)
}
