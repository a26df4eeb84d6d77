import type { CreativeDocument } from '../../document/records.ts'
import type { DesignSession } from '../session/createDesignSession.ts'

/**
 * Changes properties of the open design's document. For `undoStep`, see `change` in
 * `createDesignSession`.
 */
export function changeDocument(
  design: DesignSession,
  part: Partial<CreativeDocument>,
  undoStep?: string,
): void {
  const { document } = design.getState()
  if (document) design.change({ ...document, ...part }, undoStep)
}
