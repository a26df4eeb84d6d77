import {
  dictionary,
  toObjectOrEmpty,
  id,
  list,
  number,
  object,
  text,
  textId,
  toTextOrEmpty,
  type Read,
} from '../../../lib/read.ts'
import { createRetryIdStore } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { creativesApi, createSuccessCheck } from '../../api.ts'
import { createDestinationsReader } from '../../destinations.ts'
import { writeOnce } from '../../writes.ts'
import { emitResourceChangeEvents } from '../emitResourceChangeEvents.ts'

/**
 * The tools to which designs can be copied, in the order of the select field. Each contains several
 * targets.
 */
export const HANDOFF_DESTINATIONS = [
  { value: 'document', label: 'Company Templates' },
  { value: 'campaign', label: 'Campaign' },
  { value: 'newsletter', label: 'Newsletter' },
  { value: 'site', label: 'Quorvin Site' },
  { value: 'project', label: 'Project review' },
] as const

export type Destination = (typeof HANDOFF_DESTINATIONS)[number]['value']

export const getDestinationLabel = (destination: string): string =>
  HANDOFF_DESTINATIONS.find(({ value }) => value === destination)?.label ?? destination

export const HANDOFF_DOCUMENT_TYPES = [
  { value: 'letter', label: 'Letter' },
  { value: 'estimate', label: 'Estimate' },
  { value: 'quote', label: 'Quote' },
  { value: 'invoice', label: 'Invoice' },
  { value: 'proposal', label: 'Proposal' },
  { value: 'sow', label: 'Statement of work' },
  { value: 'contract', label: 'Contract' },
  { value: 'nda', label: 'Non-disclosure agreement' },
  { value: 'employment_agreement', label: 'Employment agreement' },
  { value: 'spec', label: 'Specification' },
  { value: 'release', label: 'Release' },
  { value: 'other', label: 'Other' },
]

/** A place to which a design is copied, such as a certain newsletter. */
export interface CopyTarget {
  destination: Destination
  target_id: string
  /** Index of the design's page to copy, starting at 0. */
  page: number
  doc_type?: string
  paper?: 'letter' | 'a4'
  orientation?: 'portrait' | 'landscape'
  include_design?: boolean
  subject?: string
}

/**
 * A request to copy a saved version of a design to other tools. The service calls such a copy a
 * "handoff".
 */
export interface CreativeHandoff {
  design_id: number
  expected_revision: number
  targets: readonly CopyTarget[]
}

export const MAX_TARGETS = 5

const readAvailableTargets = createDestinationsReader(
  dictionary(list(object({ id: textId, name: text }))),
)

/** The places to which designs can be copied, by destination. */
export type AvailableTargets = Read<typeof readAvailableTargets>

export const loadAvailableTargets = (signal: AbortSignal): Promise<AvailableTargets> =>
  creativesApi('destinations', null, { signal, read: readAvailableTargets })

const readDesignCopy = object({
  id,
  destination: text,
  revision: number,
  receipt: object({ message: text, resource_id: text }),
  created_at: text,
  revoked_at: text,
})

/** A copy of a design that was created in another tool. */
export type DesignCopy = Read<typeof readDesignCopy>

export async function loadDesignCopies(
  designId: number,
  signal: AbortSignal,
): Promise<DesignCopy[]> {
  const { handoffs } = await creativesApi(path`designs/${designId}/handoffs`, null, {
    signal,
    read: object({ handoffs: list(readDesignCopy) }),
  })
  return handoffs
}

const readCopyPreviews = object({
  targets: list(
    object({ destination: text, target_id: text, page: number, description: text, copy: text }),
  ),
})

export type CopyPreviews = Read<typeof readCopyPreviews>['targets']

export async function loadCopyPreviews(handoff: CreativeHandoff): Promise<CopyPreviews> {
  const { targets } = await creativesApi('handoffs/preview', handoff, {
    takesLong: true,
    read: readCopyPreviews,
  })
  return targets
}

/**
 * Returns the store for the IDs of requests that copy a design to other tools. Confirming the same
 * list of targets again sends the same ID, even after a reload, so that the service doesn't create
 * duplicates. `scope` identifies the account and the user.
 */
const getRetryIdStore = (scope: string) =>
  createRetryIdStore({
    storageKey: `qv_creative_handoff_${scope}`,
    neverExpires: true,
    shouldKeepId: () => true,
  })

const RETRY_ID_NAME = 'copies'

export async function createDesignCopies(scope: string, handoff: CreativeHandoff) {
  const client_request_id = getRetryIdStore(scope).getId(RETRY_ID_NAME, handoff)
  const answer = await creativesApi(
    'handoffs',
    { ...handoff, client_request_id },
    { takesLong: true, isSuccess: createSuccessCheck('status') },
  )
  emitResourceChangeEvents(toObjectOrEmpty(answer['tool_result']))
  return { message: toTextOrEmpty(answer['message']), isComplete: answer['status'] === 'succeeded' }
}

/**
 * Discards the stored ID of the last copy request. Otherwise, confirming the same list of targets
 * again would count as a retry and create no further copies.
 */
export const discardRetryId = (scope: string): void => getRetryIdStore(scope).release(RETRY_ID_NAME)

/** Revokes a project's access to its copy of a design. */
export async function revokeCopyAccess(scope: string, copyId: number): Promise<void> {
  await writeOnce.update({ path: path`handoffs/${copyId}/revoke`, body: {}, read: toObjectOrEmpty })
  // The user may share the same page with the same project again, which has to create a new copy.
  discardRetryId(scope)
}
