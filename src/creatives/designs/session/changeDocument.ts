import type { CreativeDocument } from '../../document/records.ts'
import type { DesignSession } from './createDesignSession.ts'
import type { ChangeOptions } from './designState.ts'

/** Changes properties of the open design's document. */
export function changeDocument(
  design: DesignSession,
  part: Partial<CreativeDocument>,
  options?: ChangeOptions,
): void {
  const { document } = design.getState()
  if (document) design.change({ ...document, ...part }, options)
}
