import {
  readAnyValue,
  flag,
  id,
  list,
  optional,
  oneOf,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { requestCompanies } from '../companyRequests.ts'

/** Reads whether a company is a client or belongs to the account. */
const readRelationship = object({
  relationship: oneOf('client', 'owned'),
  /** The company that owns this one. Null if it belongs to the account holders directly. */
  parent_company_id: optional(id),
  revision: readAnyValue,
  /** Whether this is the account's primary company. */
  primary: flag,
  /**
   * False if the service can't store yet whether a company is a client or belongs to the account.
   * The fields are then disabled.
   */
  available: flag,
})

const readRelationshipRecord = object({
  relationship: readRelationship,
  owners: list(object({ id, name: text })),
})

export type RelationshipRecord = Read<typeof readRelationshipRecord>

type Relationship = RelationshipRecord['relationship']

export type RelationshipChoice = Pick<Relationship, 'relationship' | 'parent_company_id'>

/** Returns the fields of a saved relationship that the user can change. */
export const getRelationshipChoice = ({
  relationship,
  parent_company_id,
}: Relationship): RelationshipChoice => ({ relationship, parent_company_id })

const getRelationshipUrl = (companyId: number) => path`/api/companies/${companyId}/relationship`

export const loadCompanyRelationship = (companyId: number, signal?: AbortSignal) =>
  requestCompanies(getRelationshipUrl(companyId), {
    errorMessageSources: ['message', 'error'],
    fallbackMessage: 'Could not load the company relationship.',
    read: readRelationshipRecord,
    cache: 'no-store',
    signal,
  })

export const saveCompanyRelationship = (
  companyId: number,
  { relationship, parent_company_id }: RelationshipChoice,
  revision: Relationship['revision'],
) =>
  requestCompanies(getRelationshipUrl(companyId), {
    errorMessageSources: ['message', 'firstFieldError'],
    fallbackMessage: 'Could not save the relationship.',
    read: readRelationshipRecord,
    method: 'POST',
    json: {
      relationship,
      parent_company_id: relationship === 'owned' ? parent_company_id : null,
      expected_revision: revision,
    },
  })
