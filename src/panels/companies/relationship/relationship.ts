import { path } from '../../../lib/urls.ts'
import { askCompanies } from '../company.ts'

/** Whose a company is. */
export interface Relationship {
  relationship: 'client' | 'owned'
  /** The company that owns this one; null for the account holders themselves. */
  parent_company_id: number | null
  revision: number | string
  /** It is the account's primary company. */
  primary: boolean
  /** False while the service can't store relationships. */
  available: boolean
}

export interface RelationshipRecord {
  relationship: Relationship
  owners: { id: number; name: string }[]
}

export type RelationshipChoice = Pick<Relationship, 'relationship' | 'parent_company_id'>

const address = (companyId: number) => path`/api/companies/${companyId}/relationship`

export const loadRelationship = (companyId: number, signal?: AbortSignal) =>
  askCompanies<RelationshipRecord>(address(companyId), {
    errors: ['message', 'error'],
    fallback: 'Could not load the company relationship.',
    accept: ({ relationship }) => relationship,
    cache: 'no-store',
    signal,
  })

export const saveRelationship = (
  companyId: number,
  { relationship, parent_company_id }: RelationshipChoice,
  revision: Relationship['revision'],
) =>
  askCompanies<RelationshipRecord>(address(companyId), {
    errors: ['message', 'fields'],
    fallback: 'Could not save the relationship.',
    accept: (answer) => answer['relationship'],
    method: 'POST',
    json: {
      relationship,
      parent_company_id: relationship === 'owned' ? parent_company_id : null,
      expected_revision: revision,
    },
  })
