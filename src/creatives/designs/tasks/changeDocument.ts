import type { CreativeDocument } from '../../document/records.ts'
import type { DesignSession } from '../session/createDesignSession.ts'

/** Changes properties of the document. For `name`, see `change` in `createDesignSession`. */
export function changeDocument(
  design: DesignSession,
  part: Partial<CreativeDocument>,
  name?: string,
): void {
  const { document } = design.getState()
  if (document) design.change({ ...document, ...part }, name)
}
