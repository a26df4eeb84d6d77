/*
 * Defines the selectable industries and loads what depends on them: specialties by industry, and
 * suggestions by industry and optional specialty. Both loaders pass the response through a reader,
 * and the exported types derive from those readers, so changing a reader changes the type too.
 */
import { createHttpClient } from '../../lib/http.ts'
import { list, type Read, object, text, textId } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'

/** Industries that the assistant has special knowledge about. */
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

const readSpecialty = object({ value: textId, label: text })

export type Specialty = Read<typeof readSpecialty>

/** Topics and tools that are suggested for an industry. */
const readSuggestions = object({
  services: list(text),
  tools: list(text),
  regulatory: text,
  placeholder: text,
})

export type Suggestions = Read<typeof readSuggestions>

/**
 * Stands in until suggestions have loaded. Made by the same reader, it has the same shape as a
 * real response. This runs on import, so the reader must accept an object with no fields.
 */
export const NO_SUGGESTIONS = readSuggestions({})

const request = createHttpClient({ fallbackMessage: 'The suggestions could not be loaded.' })

export const loadSpecialties = (industry: string, signal?: AbortSignal) =>
  request(path`/api/account-settings/specialties/${industry}`, {
    signal,
    timeoutMs: 15_000,
    read: list(readSpecialty),
  })

/**
 * The industry is part of the path, while the specialty goes in the query and may be null if none
 * is chosen.
 */
export const loadIndustrySuggestions = (
  industry: string,
  specialty: string | null,
  signal?: AbortSignal,
) =>
  request(path`/api/account-settings/industry-suggestions/${industry}`, {
    signal,
    query: { specialty },
    read: readSuggestions,
  })
