import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { flag, list, optional, type Read, object, text } from '../../lib/read.ts'

/** Reads the service's description of what Confidential Mode allows. */
const readDisclosure = object({
  configured: flag,
  allowed_providers: list(text),
  excluded_items: list(text),
  image_provider: text,
  image_models: list(text),
  image_edit_model: optional(text),
  zero_data_retention: flag,
  zdr_providers: list(text),
  /** False if video generation is turned off. Null if the service doesn't say. */
  video_generation: optional(flag),
})

export type Disclosure = Read<typeof readDisclosure>

/**
 * Status of Confidential Mode, in which an account's data is only sent to approved providers. Users
 * can't turn it off again.
 */
export const readConfidentialStatus = object({
  enabled: flag,
  enabled_at: optional(text),
  disclosure: optional(readDisclosure),
})

export type ConfidentialStatus = Read<typeof readConfidentialStatus>

/**
 * Returns the description of what Confidential Mode allows, or null if it lacks information that
 * users need before they can agree.
 */
export function getDisclosureIfComplete({ disclosure }: ConfidentialStatus): Disclosure | null {
  const isComplete =
    disclosure?.configured &&
    disclosure.image_provider &&
    disclosure.allowed_providers.length > 0 &&
    disclosure.excluded_items.length > 0 &&
    disclosure.image_models.length > 0
  return isComplete ? disclosure : null
}

/**
 * Returns whether to show Confidential Mode in the settings: if it is on, or if the industry is
 * regulated.
 */
export const shouldShowConfidentialMode = (
  status: ConfidentialStatus | null,
  industry: string | null,
): status is ConfidentialStatus =>
  status !== null && (status.enabled || isRegulatedIndustry(industry))

export const isRegulatedIndustry = (industry: string | null | undefined): boolean =>
  ['healthcare', 'legal'].includes(industry?.toLowerCase() ?? '')

const FAILED = 'Could not enable Confidential Mode.'

const request = createHttpClient({
  ...getDefaultErrorMessageOptions(FAILED),
  errorMessageSources: ['message'],
})

export async function enableConfidentialMode(): Promise<ConfidentialStatus> {
  const { confidential_mode: status } = await request(
    '/api/account-settings/confidential-mode/enable',
    {
      method: 'POST',
      json: { confirmation: 'CONFIRM' },
      read: object({ confidential_mode: optional(readConfidentialStatus) }),
    },
  )
  return status ?? readConfidentialStatus({ enabled: true })
}
