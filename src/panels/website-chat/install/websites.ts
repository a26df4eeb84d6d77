import { createHttpClient } from '../../../lib/http.ts'
import {
  flag,
  id,
  list,
  optional,
  number,
  withDefault,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'

const readWebsite = object({
  id,
  origin: text,
  /** ID of the business that the chat represents on this website. Null for the primary company. */
  company_id: optional(number),
  /**
   * False if the business that the chat represents is no longer active or no longer belongs to the
   * account. The chat then doesn't work on this website.
   */
  business_available: withDefault(flag, true),
})

const readBusiness = object({ id, name: text, primary: flag })

const readSettings = object({
  origins: list(readWebsite),
  businesses: list(readBusiness),
  business_selection_available: flag,
})

export type ChatWebsite = Read<typeof readWebsite>
export type ChatBusiness = Read<typeof readBusiness>
export type ChatWebsiteSettings = Read<typeof readSettings>

const request = createHttpClient({
  base: '/api/website-chat-settings',
  errorMessageSources: ['allFieldErrors', 'message'],
  fallbackMessage: 'Could not save this website.',
})
const idempotentRequest = createIdempotentClient(request)

export const loadChatWebsiteSettings = (signal?: AbortSignal) =>
  request('/origins', { signal, read: readSettings, fallbackMessage: 'Could not load websites.' })

export const addChatWebsite = (origin: string, company_id: number | null) =>
  idempotentRequest.create('/origins', {
    json: { origin: origin.trim(), company_id },
    read: readSettings,
  })

export const saveChatWebsiteBusiness = (websiteId: number, company_id: number | null) =>
  request(path`/origins/${websiteId}`, {
    method: 'PUT',
    json: { company_id },
    read: readSettings,
  })

export const removeChatWebsite = (websiteId: number) =>
  request(path`/origins/${websiteId}`, { method: 'DELETE' })

const readKey = object({ widget_key: text, message: text })

/** Returns the account's widget key. The service creates one if there is none. */
export async function loadOrCreateChatWidgetKey(): Promise<string> {
  const { widget_key: key } = await request('/setup', {
    method: 'POST',
    json: {},
    read: readKey,
    errorMessageSources: ['message'],
    fallbackMessage: 'Could not load widget key.',
    isSuccess: (body) => body['widget_key'],
  })
  return key
}

/** Value of the option for the primary company, which is saved as null. */
const PRIMARY_VALUE = ''

/**
 * Returns the options for the business that a website represents. If the selected one is no longer
 * available, it is listed as such.
 */
export function getBusinessOptions(
  businesses: readonly ChatBusiness[],
  selectedId: number | null = null,
) {
  const primary = businesses.find((business) => business.primary)
  const isUnavailable =
    selectedId !== null && !businesses.some((business) => business.id === selectedId)
  return [
    ...(isUnavailable
      ? [
          {
            value: toBusinessOptionValue(selectedId),
            label: 'Business unavailable — choose another',
          },
        ]
      : []),
    { value: PRIMARY_VALUE, label: ['Primary company', primary?.name].filter(Boolean).join(' — ') },
    // This includes the primary company, because a website may also have its ID instead of null.
    ...businesses.map((business) => ({
      value: toBusinessOptionValue(business.id),
      label: business.name,
    })),
  ]
}

/**
 * Converts a company ID to a value of the field in which the user selects a business.
 * `getBusinessIdFromOption` converts it back.
 */
export const toBusinessOptionValue = (companyId: number | null) =>
  companyId === null ? PRIMARY_VALUE : String(companyId)

export const getBusinessIdFromOption = (value: string) =>
  value === PRIMARY_VALUE ? null : Number(value)
