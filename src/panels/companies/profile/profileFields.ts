/*
 * Describes the inputs of the company profile as data, with one list per section of the form.
 * CompanyProfileTab passes the lists to its sections, which turn an entry into a number input, a
 * menu, a multi-line text or a single-line text, depending on the keys it has. An entry's `name`
 * or `number` is also the key under which the form stores its value. The time zone menu is built
 * by a function instead, because its options depend on the company's current zone.
 */
import type { SelectOption } from '../../../kit/ui/index.ts'
import type { CompanyTextField } from '../company.ts'

/** The id of a company's profile form, for the submit button in the panel's footer. */
export const PROFILE_FORM = 'qv-company-profile'

interface ProfileText {
  /**
   * Key of the value in the profile form. Suggestions from the setup tools are matched to the
   * form's values by the same names.
   */
  name: CompanyTextField
  label: string
  /**
   * For a field whose section title already says the same, such as the elevator pitch.
   */
  hideLabel?: boolean
  help?: string
  /**
   * Only reaches text and number inputs. Menus show an empty option instead.
   */
  placeholder?: string
  /** Number of visible lines in the text field. Without it, the field has a single line. */
  rows?: number
  /**
   * Only used for single-line fields. The form turns off the browser's validation, so the type
   * doesn't make the browser reject a value; it mainly helps phones to show a suitable keyboard.
   */
  type?: 'email' | 'url' | 'tel'
  /**
   * Options of the field, which is then a menu instead of a text field. `defaultOption` is selected
   * if the value is empty.
   */
  options?: readonly (string | SelectOption)[]
  defaultOption?: string
  /**
   * Passed on to the input, but the browser doesn't stop the form from being submitted without a
   * value, because the form has `noValidate`.
   */
  required?: boolean
  /**
   * Adds the class `qv-field-wide` to the input. Number fields don't have this setting.
   */
  wide?: boolean
}

interface ProfileNumber {
  /**
   * Has this key instead of `name`, which is how CompanyProfileField recognizes a number field.
   * The same two names are listed in NUMERIC_FIELDS in getSuggestedProfileChanges.ts, where
   * suggested text is converted to numbers. A new number field has to be added in both places.
   */
  number: 'founded' | 'employee_count'
  label: string
  placeholder?: string
}

export type ProfileField = ProfileText | ProfileNumber

/**
 * Gives an empty value an option of its own, so that a field that was never filled in shows
 * "Select…" and the user can clear it again.
 */
const prependEmptyOption = (...options: readonly (string | SelectOption)[]) => [
  { value: '', label: 'Select…' },
  ...options,
]

/**
 * These strings are the values themselves as well as their labels. Rewording one means that a
 * company with the old text no longer matches an option.
 */
const COMPANY_TYPES = [
  'Solo Practitioner / Independent',
  'Private Practice',
  'Small Business',
  'Agency',
  'Startup',
  'Enterprise',
  'Franchise Location',
  'Non-profit',
  'Government',
  'Education',
  'Other',
]

const COMPANY_INDUSTRIES = [
  'Technology / Software',
  'Healthcare / Medical',
  'Dental',
  'Legal / Law',
  'Real Estate',
  'Construction / Trades',
  'Finance / Accounting',
  'Education / Training',
  'Marketing / Creative',
  'Retail / E-Commerce',
  'Restaurant / Food Service',
  'Automotive',
  'Beauty / Wellness',
  'Non-profit / Association',
  'Other',
]

/**
 * The company name must stay first and remain a single-line text field, because the form for a new
 * company puts the focus there. Status has a default option instead of an empty one, so the user
 * can't clear it.
 */
export const BASICS: readonly ProfileField[] = [
  { name: 'company_name', label: 'Company Name', required: true, wide: true },
  { name: 'type', label: 'Type', options: prependEmptyOption(...COMPANY_TYPES) },
  { name: 'industry', label: 'Industry', options: prependEmptyOption(...COMPANY_INDUSTRIES) },
  { number: 'founded', label: 'Founded', placeholder: 'Year' },
  {
    name: 'status',
    label: 'Status',
    defaultOption: 'active',
    options: [
      { value: 'active', label: 'Active' },
      { value: 'prospect', label: 'Prospect' },
      { value: 'inactive', label: 'Inactive' },
      { value: 'archived', label: 'Archived' },
    ],
  },
  {
    name: 'size',
    label: 'Company Size',
    options: prependEmptyOption(
      { value: 'solo', label: 'Solo (1)' },
      { value: 'small', label: 'Small (2-10)' },
      { value: 'medium', label: 'Medium (11-50)' },
      { value: 'large', label: 'Large (51-200)' },
      { value: 'enterprise', label: 'Enterprise (200+)' },
    ),
  },
  { number: 'employee_count', label: 'Employee Count' },
  { name: 'annual_revenue', label: 'Annual Revenue', placeholder: '$1M-$5M' },
]

export const PITCH: readonly ProfileField[] = [
  {
    name: 'elevator_pitch',
    label: 'Elevator Pitch',
    hideLabel: true,
    help: 'What the AI says when asked "tell me about your company."',
    rows: 3,
    placeholder: 'Portland-based digital agency specializing in…',
  },
]

export const MISSION: readonly ProfileField[] = [
  {
    name: 'mission_statement',
    label: 'Mission Statement',
    rows: 2,
    placeholder: 'We believe every customer deserves…',
  },
  {
    name: 'core_values',
    label: 'Core Values',
    rows: 2,
    placeholder: 'Integrity, Quality, Customer-First…',
  },
]

export const CONTACT: readonly ProfileField[] = [
  { name: 'phone', label: 'Phone', type: 'tel' },
  { name: 'email', label: 'Email', type: 'email' },
  { name: 'website', label: 'Website', type: 'url', placeholder: 'https://', wide: true },
  { name: 'address1', label: 'Address Line 1', wide: true },
  { name: 'address2', label: 'Address Line 2', wide: true },
  { name: 'city', label: 'City' },
  { name: 'state', label: 'State' },
  { name: 'zip', label: 'Zip' },
  { name: 'country', label: 'Country', placeholder: 'United States' },
]

export const POLICIES: readonly ProfileField[] = [
  {
    name: 'cancellation_policy',
    label: 'Cancellation Policy',
    rows: 2,
    placeholder: '24-hour notice required…',
  },
  { name: 'refund_policy', label: 'Refund Policy', rows: 2 },
  { name: 'payment_terms', label: 'Payment Terms', rows: 2 },
  { name: 'booking_requirements', label: 'Booking Requirements', rows: 2 },
]

/**
 * Tags are a single text with commas, not a list.
 */
export const DESCRIPTION: readonly ProfileField[] = [
  { name: 'description', label: 'Short Description' },
  { name: 'bio', label: 'Bio / About', rows: 4 },
  { name: 'tags', label: 'Tags', placeholder: 'Comma-separated' },
]

export const OPERATIONS: readonly ProfileField[] = [
  {
    name: 'service_area',
    label: 'Service Area',
    rows: 2,
    placeholder: 'Portland metro, 30-mile radius…',
  },
  { name: 'languages_spoken', label: 'Languages Spoken', placeholder: 'English, Spanish' },
  { name: 'certifications_licenses', label: 'Certifications & Licenses', rows: 2 },
  {
    name: 'accepted_payments',
    label: 'Accepted Payments',
    placeholder: 'Cash, Credit Cards, Insurance…',
  },
]

export const SOCIAL: readonly ProfileField[] = [
  { name: 'facebook', label: 'Facebook', type: 'url' },
  { name: 'twitter', label: 'Twitter/X', type: 'url' },
  { name: 'linkedin', label: 'LinkedIn', type: 'url' },
  { name: 'instagram', label: 'Instagram', type: 'url' },
  { name: 'google_business', label: 'Google Business', type: 'url' },
]

export const NOTES: readonly ProfileField[] = [
  { name: 'staff_notes', label: 'Staff Notes', rows: 2 },
  { name: 'admin_notes', label: 'Admin Notes', rows: 2 },
]

/**
 * Covers more zones than the menu offers. America/Detroit, for example, isn't a usual option, but
 * still gets a readable label if a company already has it.
 */
const TIME_ZONE_LABELS: Record<string, string> = {
  'America/New_York': 'Eastern Time (ET)',
  'America/Detroit': 'Eastern Time (ET)',
  'America/Chicago': 'Central Time (CT)',
  'America/Denver': 'Mountain Time (MT)',
  'America/Los_Angeles': 'Pacific Time (PT)',
  'America/Phoenix': 'Arizona (no daylight saving)',
  'America/Anchorage': 'Alaska Time',
  'Pacific/Honolulu': 'Hawaii Time',
}

/**
 * The menu keeps this order. A current zone that isn't listed here is added at the end.
 */
const COMPANY_TIME_ZONES = [
  'America/New_York',
  'America/Chicago',
  'America/Denver',
  'America/Los_Angeles',
  'America/Phoenix',
  'Pacific/Honolulu',
  'America/Anchorage',
]

/**
 * Zones without a label show their identifier with spaces: "America/Mexico_City" becomes
 * "America/Mexico City".
 */
export const getTimeZoneLabel = (zone: string) =>
  TIME_ZONE_LABELS[zone] ?? zone.replaceAll('_', ' ')

/**
 * Returns the time zones that a company can select. Includes its current time zone, even if that
 * isn't one of the usual options.
 */
export const getTimeZoneOptions = (current: string): SelectOption[] =>
  [...new Set([...COMPANY_TIME_ZONES, current || 'America/Los_Angeles'])].map((zone) => ({
    value: zone,
    label: getTimeZoneLabel(zone),
  }))
