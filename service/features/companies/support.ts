/*
 * Keeps two separately versioned settings per company: phone support documents in one map and the
 * revisions of the relationship in another, while the relationship itself lives in the companies
 * table. Each save first checks the revision that the client expects, then validates the input,
 * and finally raises the revision by one. Clients therefore need the revision from their last
 * response for the next save.
 */
import { throwIfRevisionIsStale } from '../../world/revisions.ts'
import { refuse, type World } from '../../world/world.ts'
import companies, { type Company } from './companies.ts'
import { SUPPORT_TOPICS } from './supportTopics.ts'

interface Topic {
  title: string
  when?: string
  answer: string
  verbatim: boolean
  approved: boolean
}

interface Knowledge {
  revision: number
  document: { schema_version: 2; enabled: boolean; handoff: string; topics: Topic[] }
}

/**
 * Endpoints for two settings of a company: which other companies it owns, and what the phone
 * assistant can answer on its behalf.
 */
export default function companySupport(world: World) {
  const { companies: table } = world.use(companies)
  const knowledge = new Map<number, Knowledge>()
  const revisions = new Map<number, number>()
  for (const { id, is_internal } of table.all())
    if (is_internal) knowledge.set(id, { revision: 1, document: SAMPLE })

  // A company with nothing saved gets revision 0 and an empty document, so its first save becomes
  // revision 1. Internal companies start at 1.
  const getPhoneSupportKnowledge = (companyId: string) =>
    knowledge.get(table.get(companyId).id) ?? { revision: 0, document: EMPTY }
  world.on('GET /api/companies/:id/phone-support', ({ params }) =>
    getPhoneSupportKnowledge(params.id),
  )
  world.on('POST /api/companies/:id/phone-support', ({ params, json }) => {
    const { expected_revision, document } = json<Knowledge & { expected_revision: number }>()
    const companyKnowledge = getPhoneSupportKnowledge(params.id)
    throwIfRevisionIsStale(companyKnowledge, expected_revision)
    // A missing document makes the chain `undefined` and is refused as well, while an empty list
    // of topics passes.
    if (!document?.topics.every(({ title, answer }) => title.trim() && answer.trim()))
      throw refuse(422, 'Every topic needs a title and an answer.')
    const saved = { revision: companyKnowledge.revision + 1, document }
    knowledge.set(Number(params.id), saved)
    return { success: true, ...saved }
  })

  const getRelationshipAndPossibleOwners = (company: Company) => ({
    relationship: {
      relationship: company.is_internal ? 'owned' : company.relationship,
      parent_company_id: company.parent_company_id,
      revision: revisions.get(company.id) ?? 0,
      primary: Boolean(company.is_internal),
      available: true,
    },
    owners: table
      .all()
      .filter(({ id, is_internal, relationship }) => {
        // Internal companies count as owned whatever their stored relationship says, and a company
        // can't be its own owner.
        const isOwn = is_internal || relationship === 'owned'
        return isOwn && id !== company.id
      })
      .map(({ id, company_name }) => ({ id, name: company_name })),
  })
  world.on('GET /api/companies/:id/relationship', ({ params }) =>
    getRelationshipAndPossibleOwners(table.get(params.id)),
  )
  world.on('POST /api/companies/:id/relationship', ({ params, json }) => {
    const input = json<
      Pick<Company, 'relationship' | 'parent_company_id'> & { expected_revision: number }
    >()
    const company = table.get(params.id)
    const revision = revisions.get(company.id) ?? 0
    throwIfRevisionIsStale({ revision }, input.expected_revision)
    // The defaults replace only omitted fields. Sending just `relationship: 'owned'` therefore
    // also clears the parent.
    const { relationship = 'client', parent_company_id = null } = input
    if (relationship === 'client' && parent_company_id)
      throw refuse(422, { errors: { parent_company_id: ['A client can’t have an owner.'] } })
    // Set before the response is built, which reads the revision from this map.
    revisions.set(company.id, revision + 1)
    const changed = table.change(company.id, { relationship, parent_company_id })
    return { success: true, ...getRelationshipAndPossibleOwners(changed) }
  })
}

const EMPTY: Knowledge['document'] = { schema_version: 2, enabled: false, handoff: '', topics: [] }

/**
 * Storm damage is the only verbatim topic, and index 4, Moss on the roof, the only unapproved one,
 * so reordering `SUPPORT_TOPICS` can change which topic is unapproved.
 */
const SAMPLE: Knowledge['document'] = {
  schema_version: 2,
  enabled: true,
  handoff: 'Ask for the address and whether water is coming in. Then promise a callback today.',
  topics: SUPPORT_TOPICS.map(([title, answer, when], index) => ({
    title,
    answer,
    ...(when && { when }),
    verbatim: title.startsWith('Storm'),
    approved: index !== 4,
  })),
}
