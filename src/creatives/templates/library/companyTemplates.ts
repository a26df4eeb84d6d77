import { emitResourceChanged } from '../../../kit/context/index.ts'
import { addQueryToPath } from '../../../lib/http.ts'
import {
  toObjectOrEmpty,
  id,
  parseNumericId,
  list,
  object,
  text,
  toTextOrEmpty,
  type Read,
} from '../../../lib/read.ts'
import { creativesApi } from '../../api.ts'
import { createDestinationsReader } from '../../destinations.ts'
import { writeOnce } from '../../writes.ts'
import { readDesign } from '../../document/readDesign.ts'

/** Value of the company field while no company is selected. */
export const NO_COMPANY = 0

const readTemplates = object({
  templates: list(object({ id, name: text, doc_type: text, status: text, updated_at: text })),
})
// Companies are listed as `document`, because designs are copied to their documents.
const readDestinations = createDestinationsReader(
  object({ document: list(object({ id, name: text })) }),
)

export type CompanyTemplate = Read<typeof readTemplates>['templates'][number]

/** Loads the companies whose document templates the user can copy. */
export const loadCompaniesForTemplates = async (signal: AbortSignal) =>
  (await creativesApi('destinations', null, { signal, read: readDestinations })).document

export async function loadCompanyTemplates(
  company_id: number,
  signal: AbortSignal,
): Promise<readonly CompanyTemplate[]> {
  const address = addQueryToPath('company-templates', { company_id })
  return (await creativesApi(address, null, { signal, read: readTemplates })).templates
}

/** Copies a company's template into a new design and returns the design's ID. */
export async function copyCompanyTemplate(
  company_id: number,
  { id: template_id, updated_at }: CompanyTemplate,
): Promise<number> {
  const designId = await writeOnce.create({
    path: 'company-templates/import',
    takesLong: true,
    body: { company_id, template_id },
    identity: [company_id, template_id, updated_at],
    read(answer) {
      const { design: copiedDesign, message } = toObjectOrEmpty(answer)
      const copyId = parseNumericId(toObjectOrEmpty(copiedDesign)['id'])
      if (!copyId || !readDesign(copiedDesign))
        throw new Error(toTextOrEmpty(message) || 'No imported design was verified.')
      return copyId
    },
  })
  emitResourceChanged(['creatives', 'files'])
  return designId
}
