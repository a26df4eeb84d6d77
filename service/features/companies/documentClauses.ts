/*
 * Keeps the clause table and answers requests to list, add, change and delete a company's clauses.
 * Reads go through one filter that mixes the company's own clauses with stock ones, and changes
 * and deletions first pass a check that the clause may be edited. A company's review standards,
 * stored as JSON text on its record, can be copied into clauses; the policy key on the clause
 * links the two.
 */
import { titleCaseKey } from '../../../src/lib/text.ts'
import { refuse, type World } from '../../world/world.ts'
import companies from './companies.ts'
import { CLAUSES } from './documentSample.ts'

export interface Clause {
  id: number
  company_id: number
  slug: string | null
  title: string
  body: string
  category: string | null
  doc_type: string
  jurisdiction: string | null
  is_stock: 0 | 1
  source: string
  review_status: string | null
  /** The company policy that the clause was created from, or null. */
  policy: string | null
}

/**
 * Endpoints for clauses: approved texts that users can insert into documents. The built-in ones are
 * available to all companies.
 */
export default function companyClauses(world: World) {
  const { companies: table } = world.use(companies)
  const own = table.all().find(({ is_internal }) => is_internal)
  const clauses = world.table<Clause>({
    item: 'clause',
    blank: {
      company_id: own?.id ?? 0,
      slug: null,
      category: 'general',
      doc_type: 'any',
      jurisdiction: null,
      is_stock: 0,
      source: 'authored',
      review_status: null,
      policy: null,
    },
    sample: CLAUSES as Partial<Clause>[],
    check: {
      title: (title) => !title && 'Enter a clause title.',
      body: (body) => !body && 'Enter the clause text.',
    },
  })
  // Without a type, or with 'any', the document type isn't checked. With 'estimate', clauses for
  // 'estimate', 'any' and 'all' pass, and one for 'contract' doesn't.
  const getClausesForCompany = (companyId: string, type?: string | null) =>
    clauses
      .all()
      .filter(
        ({ company_id, is_stock, doc_type }) =>
          (is_stock || company_id === Number(companyId)) &&
          (!type || type === 'any' || ['any', 'all', type].includes(doc_type)),
      )
  // The stock check comes first, so a stock clause is refused with 403 even when it belongs to the
  // company in the path. A clause of another company is reported as missing.
  const getEditableClause = ({ company, id }: { company: string; id: string }) => {
    const clause = clauses.get(id)
    if (clause.is_stock) throw refuse(403, 'Stock clauses can only be read.')
    if (clause.company_id !== Number(company)) throw refuse(404, 'This clause no longer exists.')
    return clause
  }
  const getCompanyPolicies = (companyId: string) => {
    const texts = JSON.parse(table.get(companyId).review_standards || '{}') as Record<
      string,
      string
    >
    // Policies with an empty text are dropped, so they can't be listed or imported.
    return Object.entries(texts).flatMap(([key, text]) =>
      text ? [{ key, label: titleCaseKey(key), text }] : [],
    )
  }
  const hasClauseForPolicy = (company: string, policyKey: string) =>
    getClausesForCompany(company).some(({ policy }) => policy === policyKey)

  world.on('GET /api/companies/:company/document-clauses', ({ params, query }) => ({
    clauses: getClausesForCompany(params.company, query.get('doc_type')),
  }))
  world.on('POST /api/companies/:company/document-clauses', ({ params, json }) => {
    clauses.add({
      ...getClauseFieldsWithDefaults(json<Clause>()),
      company_id: Number(params.company),
    })
    return { clauses: getClausesForCompany(params.company) }
  })
  world.on('PUT /api/companies/:company/document-clauses/:id', ({ params, json }) => {
    clauses.change(getEditableClause(params).id, getClauseFieldsWithDefaults(json<Clause>()))
    return { clauses: getClausesForCompany(params.company) }
  })
  world.on('DELETE /api/companies/:company/document-clauses/:id', ({ params }) => {
    clauses.remove(getEditableClause(params).id)
    return { clauses: getClausesForCompany(params.company) }
  })
  world.on('GET /api/companies/:company/document-review-standards', ({ params }) => ({
    standards: getCompanyPolicies(params.company).map((policy) => ({
      ...policy,
      in_library: hasClauseForPolicy(params.company, policy.key),
    })),
  }))
  world.on('POST /api/companies/:company/document-clauses/import-policies', ({ params, json }) => {
    const { keys } = json<{ keys: string[] }>()
    // Keys that already have a clause are skipped, so repeating an import adds nothing and returns
    // created: 0. A request without keys takes all remaining policies.
    const policies = getCompanyPolicies(params.company).filter(
      ({ key }) => (!keys || keys.includes(key)) && !hasClauseForPolicy(params.company, key),
    )
    for (const { key, label, text } of policies)
      clauses.add({
        company_id: Number(params.company),
        title: label,
        body: text,
        category: 'policy',
        source: 'policies',
        policy: key,
      })
    return { clauses: getClausesForCompany(params.company), created: policies.length }
  })
  return clauses
}

/**
 * Picks the five fields that a request may set; a company_id or is_stock in the body is ignored. A
 * missing title or body is left out, but a missing category, doc_type or jurisdiction is reset to
 * its default, so an edit must send these three again to keep them.
 */
const getClauseFieldsWithDefaults = ({
  title,
  body,
  category,
  doc_type,
  jurisdiction,
}: Partial<Clause>) => ({
  ...(title !== undefined && { title }),
  ...(body !== undefined && { body }),
  category: category ?? 'general',
  doc_type: doc_type || 'any',
  jurisdiction: jurisdiction ?? null,
})
