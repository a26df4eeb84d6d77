import { JOBS, PEOPLE } from '../company.ts'
import { daysFromNow } from '../dates.ts'
import type { World } from '../world.ts'
import companies from './companies.ts'

export interface GeneratedDocument {
  id: number
  company_id: number
  name: string
  doc_type: string
  status: 'draft' | 'final' | 'sent' | 'signed' | 'void'
  created_at: string
  generated_by_name: string | null
}

/** The quotes and letters that were made for customers. */
export default function companyDocuments(world: World) {
  const own = world
    .use(companies)
    .companies.all()
    .find(({ is_internal }) => is_internal)
  const documents = world.table<GeneratedDocument>({
    item: 'document',
    blank: { company_id: own?.id ?? 0, generated_by_name: PEOPLE[0].name },
    sample: JOBS.map(({ name, quote }): Partial<GeneratedDocument> => ({
      name: `${name}, ${quote.number}`,
      doc_type: 'estimate',
      status: quote.status === 'accepted' ? 'signed' : 'sent',
      created_at: daysFromNow(quote.sentIn),
    })),
    sort: (one, other) => other.created_at.localeCompare(one.created_at),
  })

  world.on('GET /api/companies/:company/generated-documents', ({ params, query }) => ({
    documents: documents
      .all()
      .filter(({ company_id }) => company_id === Number(params.company))
      .slice(0, Number(query.get('limit')) || undefined),
  }))
  return documents
}
