/**
 * Supplies the wording and the choices of the form for requesting a service. Lookups by service
 * key return either specific or general values, so an unlisted key still gets a complete form.
 * Membership in `INDUSTRY_TEXTS` has further effects in the request dialog, where it preselects
 * the region US and, except for Bluebeam, changes the title.
 */
interface RequestTexts {
  name: string
  nameExample: string
  contact: string
  contactExample: string
  need: string
}

/**
 * Also the base of the Bluebeam texts, so a change here affects them too, apart from `need`.
 */
const DEFAULT_TEXTS: RequestTexts = {
  name: 'Company name',
  nameExample: 'Company using this integration',
  contact: 'Admin or contact email',
  contactExample: 'person who owns the provider account',
  need: 'Example: summarize project status, create tasks, send updates, or sync files.',
}

/** Texts of the request form for services of a specific industry, by the key of the service. */
export const INDUSTRY_TEXTS: Record<string, RequestTexts> = {
  nexhealth: {
    name: 'Dental practice name',
    nameExample: 'Practice using Dentrix, Eaglesoft, or another dental PMS',
    contact: 'Practice/contact email',
    contactExample: 'person coordinating dental PMS access',
    need: 'Example: capture new-patient inquiries, understand appointment availability, summarize follow-up tasks, or support Dentrix/Eaglesoft workflows.',
  },
  clio: {
    name: 'Law firm name',
    nameExample: 'Law firm interested in a Clio demo',
    contact: 'Firm Clio admin/contact email',
    contactExample: 'person who can verify Clio account access',
    need: 'Example: summarize matters and tasks, track unbilled time, prepare engagement letters, or log time entries during a demo.',
  },
  ezyvet: {
    name: 'Clinic name',
    nameExample: 'Veterinary clinic using ezyVet',
    contact: 'ezyVet admin or clinic contact email',
    contactExample: 'clinic contact or ezyVet admin',
    need: "Example: summarize tomorrow's schedule, identify overdue invoices, prepare front-desk follow-ups, or support appointment rescheduling.",
  },
  bluebeam: {
    ...DEFAULT_TEXTS,
    need: 'Example: read Studio Sessions, summarize markups, create review tasks, notify project team.',
  },
}

/**
 * "clio" gets the law firm texts, and "jira", which has no entry, gets the general ones.
 */
export const getIntegrationRequestTexts = (integrationKey: string): RequestTexts =>
  INDUSTRY_TEXTS[integrationKey] ?? DEFAULT_TEXTS

/**
 * Shared by the Bluebeam regions and the dental systems, so both send the same value for an unsure
 * user.
 */
const UNKNOWN = { value: 'Other/unknown', label: 'Other / I am not sure' }

/**
 * Both lists must keep "US", which the request form preselects for services with industry texts.
 * The other services start with an empty region, which only the general list offers.
 */
export const getRegionOptions = (integrationKey: string) =>
  integrationKey === 'bluebeam'
    ? [
        { value: 'US', label: 'US' },
        { value: 'AU', label: 'Australia' },
        { value: 'DE', label: 'Germany' },
        { value: 'UK', label: 'United Kingdom' },
        { value: 'SE', label: 'Sweden' },
        UNKNOWN,
      ]
    : [{ value: '', label: 'Not sure / not applicable' }, 'US', 'EU', 'UK', 'Other']

/**
 * Must keep "Dentrix", the value that the request form preselects for "nexhealth".
 */
export const DENTAL_SYSTEMS = ['Dentrix', 'Eaglesoft', 'Open Dental', UNKNOWN]
