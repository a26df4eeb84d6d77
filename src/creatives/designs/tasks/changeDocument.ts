import type { CreativeDocument } from '../../document/records.ts'
import type { DesignSession } from '../session/createDesignSession.ts'

/** Changes what the design says about itself; see `change` of the session for the name. */
export function changeDocument(
  design: DesignSession,
  part: Partial<CreativeDocument>,
  name?: string,
): void {
  const { document } = design.getState()
  if (document) design.change({ ...document, ...part }, name)
}
