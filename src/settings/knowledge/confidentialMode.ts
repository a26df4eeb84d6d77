import { createClient, saying } from '../../lib/http.ts'

/** An account's data may go to approved providers only. Nobody can switch it off again here. */
export interface ConfidentialStatus {
  enabled?: boolean
  enabled_at?: string | null
  disclosure?: Disclosure | null
}

/** What the service says about the providers and models that remain. */
export interface Disclosure {
  configured?: boolean
  allowed_providers?: readonly string[]
  excluded_items?: readonly string[]
  image_provider?: string
  image_models?: readonly string[]
  image_edit_model?: string | null
  zero_data_retention?: boolean
  zdr_providers?: readonly string[]
  video_generation?: boolean
}

type WholeDisclosure = Disclosure &
  Required<
    Pick<Disclosure, 'allowed_providers' | 'excluded_items' | 'image_provider' | 'image_models'>
  >

/** The disclosure if it says enough to agree to. */
export function wholeDisclosure(status: ConfidentialStatus): WholeDisclosure | null {
  const disclosure = status.disclosure
  const {
    allowed_providers: providers,
    excluded_items: items,
    image_models: models,
  } = disclosure ?? {}
  const isWhole =
    disclosure?.configured === true &&
    Boolean(disclosure.image_provider) &&
    [providers, items, models].every((list) => Array.isArray(list) && list.length > 0)
  return isWhole ? (disclosure as WholeDisclosure) : null
}

/** Whether the mode is there to be seen: where it is on, and where the trade asks for it. */
export const concernsConfidentialMode = (
  status: ConfidentialStatus | null,
  industry: string | null,
): status is ConfidentialStatus =>
  status !== null && (status.enabled === true || isRegulatedIndustry(industry))

export const isRegulatedIndustry = (industry: string | null | undefined): boolean =>
  ['healthcare', 'legal'].includes(industry?.toLowerCase() ?? '')

const FAILED = 'Could not enable Confidential Mode.'

const request = createClient({ ...saying(FAILED), errors: ['message'] })

export async function enableConfidentialMode(): Promise<ConfidentialStatus> {
  const answer = await request<{ confidential_mode?: ConfidentialStatus }>(
    '/api/account-settings/confidential-mode/enable',
    { method: 'POST', json: { confirmation: 'CONFIRM' } },
  )
  return answer.confidential_mode ?? { enabled: true }
}
