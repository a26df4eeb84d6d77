import { toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { creativesApi } from '../../api.ts'
import { readDesign } from '../../document/readDesign.ts'
import type { CreativeDesign } from '../../document/records.ts'

export async function loadDesign(id: number): Promise<CreativeDesign> {
  const design = readDesign(await creativesApi(path`designs/${id}`))
  if (!design) throw new Error('This design could not be opened. Please try again.')
  return design
}

/**
 * Reads the response to a save. Throws if it doesn't contain the design, because only that confirms
 * the save. If the user then clicks "Save" again, the same request is repeated.
 */
export function readSaveResponse(answer: object): { design: CreativeDesign; message: string } {
  const { design, message } = toObjectOrEmpty(answer)
  const savedDesign = readDesign(design)
  if (!savedDesign) throw new Error('The save could not be verified. Please try again.')
  return { design: savedDesign, message: toTextOrEmpty(message) }
}
