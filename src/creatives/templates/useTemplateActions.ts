import { createRequiredContext } from '../../kit/data/index.ts'
import type { CreativeDocument } from '../document/records.ts'

export interface TemplateActions {
  /**
   * Starts a design from a layout and applies the brand kit that is selected for new designs. If
   * the layout wasn't made with a brand kit, pass its current colors as `templateColors`, so that
   * they can be replaced with those of the kit.
   */
  startDesign: (document: CreativeDocument, templateColors?: readonly string[]) => Promise<boolean>
  /**
   * Runs an action, and blocks all other actions of the Creatives panel until it has finished.
   * Returns its result, or null if it has failed. Errors are shown as a toast.
   */
  runExclusive: <Result>(work: () => Promise<Result>) => Promise<Result | null>
}

export const [TemplatesContext, useTemplateActions] =
  createRequiredContext<TemplateActions>('TemplatesContext')
