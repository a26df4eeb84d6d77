import type { IconName } from '../../kit/icons/index.ts'
import { shortenText, hasNonLatinLetters, removeAccents } from '../../lib/text.ts'

export interface MemoryCategory {
  value: string
  label: string
  /** Label of the field for the memory's subject, for example "Client Name". */
  subject: string
  subjectHint: string
  detailHint: string
}

const PERSON = "Person's Name"
const PEOPLE = 'e.g., Dace Harrow, Ivo Penhallow'

/** Categories that users can choose when they create a memory. */
export const MEMORY_CATEGORIES: readonly MemoryCategory[] = [
  {
    value: 'user',
    label: 'About a Person',
    subject: PERSON,
    subjectHint: PEOPLE,
    detailHint: 'e.g., location, role, hobby, family',
  },
  {
    value: 'client',
    label: 'Client / Lead',
    subject: 'Client Name',
    subjectHint: 'e.g., Greens Direct, Rook Marlowe',
    detailHint: 'e.g., services, budget, industry, contact',
  },
  {
    value: 'contact',
    label: 'Contact',
    subject: 'Contact Name',
    subjectHint: 'e.g., Dr. Evrard, Cal Merriot',
    detailHint: 'e.g., email, phone, company, role',
  },
  {
    value: 'company',
    label: 'Company',
    subject: 'Company Name',
    subjectHint: 'e.g., Lanthorn Works, Acme Corp',
    detailHint: 'e.g., address, industry, size, website',
  },
  {
    value: 'project',
    label: 'Project',
    subject: 'Project Name',
    subjectHint: 'e.g., Quorvin, GRX Redesign',
    detailHint: 'e.g., architecture, timeline, status, stack',
  },
  {
    value: 'knowledge',
    label: 'Knowledge',
    subject: 'Topic',
    subjectHint: 'e.g., onboarding process, tax filing',
    detailHint: 'e.g., details, steps, notes',
  },
  {
    value: 'policy',
    label: 'Policy / Procedure',
    subject: 'Policy Name',
    subjectHint: 'e.g., vacation, return policy, PTO',
    detailHint: 'e.g., details, rules, exceptions',
  },
  {
    value: 'preference',
    label: 'Preference',
    subject: PERSON,
    subjectHint: PEOPLE,
    detailHint: 'e.g., communication style, formatting, tone',
  },
  {
    value: 'fact',
    label: 'Important Fact',
    subject: 'Topic',
    subjectHint: 'e.g., tax ID, license number, EIN',
    detailHint: 'e.g., value, source, expiration',
  },
]

export const NO_CATEGORY: MemoryCategory = {
  value: '',
  label: '— Select —',
  subject: 'Subject',
  subjectHint: 'Who or what is this about?',
  detailHint: 'What specific aspect? Leave blank for general.',
}

/** Icons and labels for the category, which is the first part of a memory's key. */
const MEMORY_CATEGORY_DISPLAY: Record<string, { icon: IconName; label: string }> = {
  service_request: { icon: 'file', label: 'Service request' },
  knowledge: { icon: 'book', label: 'Knowledge' },
  policy: { icon: 'clipboard', label: 'Policy' },
  preference: { icon: 'settings', label: 'Preference' },
  fact: { icon: 'pin', label: 'Fact' },
  process: { icon: 'refresh', label: 'Process' },
  client_note: { icon: 'person', label: 'Client Note' },
  project_note: { icon: 'folder', label: 'Project' },
  vendor_note: { icon: 'building', label: 'Vendor' },
  user: { icon: 'person', label: 'User' },
  budget: { icon: 'money', label: 'Budget' },
  campaign: { icon: 'chart', label: 'Campaign' },
  task: { icon: 'check', label: 'Task' },
  contact: { icon: 'person', label: 'Contact' },
  company: { icon: 'building', label: 'Company' },
  supply: { icon: 'folder', label: 'Supply' },
  time: { icon: 'clock', label: 'Time' },
  email: { icon: 'mail', label: 'Email' },
  reminder: { icon: 'bell', label: 'Reminder' },
  meeting: { icon: 'person', label: 'Meeting' },
  file: { icon: 'file', label: 'File' },
  thread: { icon: 'chat', label: 'Thread' },
  notification: { icon: 'bell', label: 'Notification' },
  system: { icon: 'settings', label: 'System' },
}

const createSlug = (text: string) =>
  shortenText(
    removeAccents(text)
      .trim()
      .replaceAll(/[^A-Za-z0-9\s_-]/g, '')
      .replaceAll(/[\s-]+/g, '_')
      .replaceAll(/^_+|_+$/g, ''),
    60,
  )

/**
 * Converts a memory's subject for use in its key. The subject keeps its capital letters, unlike the
 * attribute.
 */
export const memorySubjectSlug = createSlug
const memoryAttributeSlug = (text: string) => createSlug(text.toLowerCase())

interface KeyParts {
  category: string
  subject: string
  attribute: string
  keyOverride: string
}

/**
 * Returns whether the user has to enter the memory's key. Generated keys only contain Latin
 * letters, so two names in another script could get the same key.
 */
export const needsCustomMemoryKey = ({ subject, attribute, keyOverride }: KeyParts): boolean =>
  !keyOverride.trim() && hasNonLatinLetters(subject + attribute)

/** Returns whether a key can't be generated because its category or subject is missing. */
export const isCategoryOrSubjectMissing = (parts: KeyParts): boolean =>
  buildMemoryKey(parts) === '' && !needsCustomMemoryKey(parts)

/**
 * Returns the key of a memory: the one that the user has entered, or a generated one such as
 * "policy::Return_policy::opening_hours". Empty if no key can be generated yet.
 */
export function buildMemoryKey(parts: KeyParts): string {
  const { category, subject, attribute, keyOverride } = parts
  if (keyOverride.trim()) return keyOverride.trim()
  const subjectSlug = memorySubjectSlug(subject)
  if (!category || !subjectSlug || needsCustomMemoryKey(parts)) return ''
  return [category, subjectSlug, memoryAttributeSlug(attribute)].filter(Boolean).join('::')
}

const capitalizeFirstLetter = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

/** Returns the icon and the readable parts of a memory's key. */
export function parseMemoryKey(key: string): { icon: IconName; label: string; path: string[] } {
  const [kind = '', subject = '', attribute = ''] = key.split('::')
  const display = Object.hasOwn(MEMORY_CATEGORY_DISPLAY, kind) && MEMORY_CATEGORY_DISPLAY[kind]
  return {
    ...(display || { icon: 'file', label: capitalizeFirstLetter(kind) }),
    path: [
      capitalizeFirstLetter(subject.replaceAll('_', ' ')),
      attribute.replaceAll('_', ' '),
    ].filter(Boolean),
  }
}
