/*
 * Describes the form fields that the guided setup knows: their labels, choices, length limits and
 * kind of text field. It also reads the form itself: `buildSetupContext` takes the snapshot that
 * is sent with a request, and `hasSetupContent` checks whether important fields are filled in.
 * `toTextOrEmpty` defines how a form value becomes text, both for the snapshot and for later
 * comparisons with it, so changing it affects which suggestions count as stale.
 */
import { formatBusinessHours, NOT_FILLED_IN } from './businessHours.ts'

/** The forms for which the guided setup can suggest values. */
export type SetupTarget = 'profile' | 'company' | 'policies' | 'faqs' | 'services' | 'products'

/**
 * Form values under other names are not sent as context for a profile.
 */
const SETUP_PROFILE_FIELDS = [
  'preferred_name',
  'pronouns',
  'gender',
  'birthday',
  'nationality',
  'title',
  'company',
  'industry',
  'education',
  'technical_proficiency',
  'hobbies',
  'bio',
  'personal_preferences',
  'languages',
]

/**
 * Used for all targets except the profile, including FAQs, services and products.
 */
const SETUP_COMPANY_FIELDS = [
  'company_name',
  'description',
  'bio',
  'elevator_pitch',
  'mission_statement',
  'core_values',
  'service_area',
  'languages_spoken',
  'certifications_licenses',
  'accepted_payments',
  'phone',
  'email',
  'website',
  'address1',
  'address2',
  'city',
  'state',
  'zip',
  'country',
  'cancellation_policy',
  'refund_policy',
  'payment_terms',
  'booking_requirements',
  'type',
  'industry',
  'founded',
  'status',
  'size',
  'employee_count',
  'annual_revenue',
  'tags',
  'business_hours',
  'timezone',
  'facebook',
  'twitter',
  'linkedin',
  'instagram',
  'google_business',
]

export const SETUP_TITLES: Record<SetupTarget, string> = {
  profile: 'Help me fill out my profile',
  company: 'Build from my company information',
  policies: 'Suggest policy drafts',
  faqs: 'Suggest FAQs',
  services: 'Prepare services from a list',
  products: 'Prepare products from a price list',
}

/**
 * Looked up by field name alone, so a name has the same choices for each target. The entries are
 * the values to store; the user sees them through `setupFieldLabel`.
 */
export const SETUP_FIELD_CHOICES: Readonly<Record<string, readonly string[]>> = {
  pronouns: ['he/him', 'she/her', 'they/them', 'other', 'prefer_not_to_say'],
  gender: ['male', 'female', 'non_binary', 'prefer_not_to_say'],
  education: ['high_school', 'some_college', 'bachelors', 'masters', 'phd', 'other'],
  technical_proficiency: ['non_technical', 'somewhat_technical', 'technical', 'developer'],
  price_type: ['reference', 'fixed', 'range', 'hourly'],
  status: ['active', 'prospect', 'inactive', 'archived'],
  size: ['solo', 'small', 'medium', 'large', 'enterprise'],
  kind: ['relationship', 'date', 'preference'],
}

const LABELS: ReadonlyMap<string, string> = new Map([
  ['business_hours', 'Business hours'],
  ['bio', 'Bio / About'],
  ['description', 'Short description'],
  ['personal_preferences', 'Personal Assistant Notes'],
  ['the_date', 'Date (YYYY-MM-DD)'],
  ['price_type', 'Pricing type'],
  ['quoting_permission', 'Quoting permission'],
])

/**
 * Without an entry in `LABELS`, the label is derived from the key: "core_values" becomes "Core
 * values".
 */
export const setupFieldLabel = (key: string): string =>
  LABELS.get(key) ?? key.replaceAll('_', ' ').replace(/^./, (first) => first.toUpperCase())

const PRICE_MAX_LENGTH = 30

/**
 * Fields that aren't listed here get the default of `setupFieldMaxLength`.
 */
const MAX_LENGTHS: ReadonlyMap<string, number> = new Map([
  ['personal_preferences', 1000],
  ['hobbies', 500],
  ['preferred_name', 50],
  ['company_name', 150],
  ['name', 200],
  ['description', 1000],
  ['category', 100],
  ['sku', 100],
  ['unit', 50],
  ['question', 500],
  ['answer', 2000],
  ['email', 150],
  ['website', 255],
  ['price', PRICE_MAX_LENGTH],
  ['price_min', PRICE_MAX_LENGTH],
  ['price_max', PRICE_MAX_LENGTH],
  ['price_range_min', PRICE_MAX_LENGTH],
  ['price_range_max', PRICE_MAX_LENGTH],
])

/** Returns the maximum length of a form field, in characters. */
export function setupFieldMaxLength(field: string, target: SetupTarget): number {
  // The target matters for these two fields. A company's bio falls through to the default of 5000,
  // and a description for any other target gets 1000 from the map.
  if (field === 'bio' && target === 'profile') return 2000
  if (field === 'description' && target === 'company') return 2000
  return MAX_LENGTHS.get(field) ?? 5000
}

/**
 * Only needed for fields whose limit is above `SINGLE_LINE_MAX_LENGTH`. A city, for example, has
 * the default limit of 5000 and would otherwise get a text area.
 */
const SINGLE_LINE_FIELDS = new Set([
  'birthday',
  'nationality',
  'title',
  'company',
  'industry',
  'languages',
  'phone',
  'address1',
  'address2',
  'city',
  'state',
  'zip',
  'country',
  'type',
  'founded',
  'employee_count',
  'annual_revenue',
  'tags',
  'timezone',
  'facebook',
  'twitter',
  'linkedin',
  'instagram',
  'google_business',
  'subject',
  'relationship',
  'related_to',
  'date_type',
  'the_date',
  'label',
])
/**
 * Inclusive, so a website with its limit of 255 gets a single line without being in the set, while
 * hobbies with 500 get a text area.
 */
const SINGLE_LINE_MAX_LENGTH = 255

/** Returns whether a suggestion for this field is edited in a single-line field. */
export const isSingleLineField = (field: string, maxLength: number) =>
  maxLength <= SINGLE_LINE_MAX_LENGTH || SINGLE_LINE_FIELDS.has(field)

/**
 * Returns the form's current values as text. The service takes them into account for its
 * suggestions.
 */
export function buildSetupContext(target: SetupTarget, form: object): Record<string, string> {
  const values = new Map<string, unknown>(Object.entries(form))
  // All other targets are about the company.
  const names = target === 'profile' ? SETUP_PROFILE_FIELDS : SETUP_COMPANY_FIELDS
  return Object.fromEntries(
    names.flatMap((name) => {
      const value = values.get(name)
      // `typeof null` is "object", so null needs its own check. An empty field with null is sent
      // as "", whereas missing fields, arrays, booleans and objects are left out.
      const isText = value === null || ['string', 'number'].includes(typeof value)
      return isText ? [[name, toTextOrEmpty(value)]] : []
    }),
  )
}

/**
 * The number 0 becomes "0". Null, undefined, booleans and objects become "", and so are equal to
 * an empty field when values are compared.
 */
export const toTextOrEmpty = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/**
 * A company form with nothing but a city counts as not filled in, because the city isn't one of
 * these fields.
 */
const KEY_FIELDS = {
  profile: ['bio', 'hobbies', 'personal_preferences', 'title', 'company', 'industry', 'education'],
  company: [
    'description',
    'bio',
    'elevator_pitch',
    'mission_statement',
    'service_area',
    'phone',
    'email',
    'website',
    'address1',
  ],
}

/**
 * Returns whether the user has filled in any of the most important fields. The guided setup is then
 * less prominent.
 */
export function hasSetupContent(target: SetupTarget, form: object): boolean {
  const values = new Map<string, unknown>(Object.entries(form))
  return KEY_FIELDS[target === 'profile' ? 'profile' : 'company'].some((name) => {
    const value = values.get(name)
    // Only strings count, and text that consists of spaces is treated as empty.
    return typeof value === 'string' && value.trim() !== ''
  })
}

/** Formats the form's current value of a field, which is displayed next to the suggested one. */
export const formatSetupFieldValue = (name: string, value: string): string =>
  name === 'business_hours' ? formatBusinessHours(value) : value || NOT_FILLED_IN
