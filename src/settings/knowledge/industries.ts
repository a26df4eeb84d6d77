import { createClient } from '../../lib/http.ts'
import { path } from '../../lib/urls.ts'

/** The trades that the assistant knows the words of. */
export const INDUSTRIES = [
  { value: 'technology', label: 'Technology / Software' },
  { value: 'healthcare', label: 'Healthcare / Medical' },
  { value: 'legal', label: 'Legal / Law' },
  { value: 'real_estate', label: 'Real Estate' },
  { value: 'construction', label: 'Construction / Trades' },
  { value: 'finance', label: 'Finance / Accounting' },
  { value: 'education', label: 'Education / Training' },
  { value: 'marketing', label: 'Marketing / Creative Agency' },
  { value: 'retail', label: 'Retail / E-Commerce' },
  { value: 'nonprofit', label: 'Nonprofit / Association' },
  { value: 'general', label: 'General / Other' },
] as const

export interface Specialty {
  value: string
  label: string
}

/** What the assistant could know, and what such a business works with. */
export interface Suggestions {
  services: readonly string[]
  tools: readonly string[]
  regulatory: string
  placeholder: string
}

export const NO_SUGGESTIONS: Suggestions = {
  services: [],
  tools: [],
  regulatory: '',
  placeholder: '',
}

const request = createClient({ fallback: 'The suggestions could not be loaded.' })

export async function loadSpecialties(
  industry: string,
  signal?: AbortSignal,
): Promise<readonly Specialty[]> {
  const list: unknown = await request(path`/api/account-settings/specialties/${industry}`, {
    signal,
  })
  return Array.isArray(list) ? (list as Specialty[]) : []
}

export async function loadSuggestions(
  industry: string,
  specialty: string | null,
  signal?: AbortSignal,
): Promise<Suggestions> {
  const answer = await request(path`/api/account-settings/industry-suggestions/${industry}`, {
    signal,
    query: { specialty },
  })
  const texts = (value: unknown) => (Array.isArray(value) ? (value as string[]) : [])
  const text = (value: unknown) => (typeof value === 'string' ? value : '')
  return {
    services: texts(answer['services']),
    tools: texts(answer['tools']),
    regulatory: text(answer['regulatory']),
    placeholder: text(answer['placeholder']),
  }
}
