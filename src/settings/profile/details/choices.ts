/**
 * Keeps value and label pairs for questions about the user, and a list of time zones. The first
 * three lists all start with the same `EMPTY_OPTION` object, so a change to it shows up in each of
 * them.
 */
const EMPTY_OPTION = { value: '', label: 'Select...' }

export const PRONOUNS = [
  EMPTY_OPTION,
  { value: 'he/him', label: 'He/Him' },
  { value: 'she/her', label: 'She/Her' },
  { value: 'they/them', label: 'They/Them' },
  { value: 'other', label: 'Other' },
  { value: 'prefer_not_to_say', label: 'Prefer not to say' },
]

export const GENDERS = [
  EMPTY_OPTION,
  { value: 'male', label: 'Male' },
  { value: 'female', label: 'Female' },
  { value: 'non_binary', label: 'Non-binary' },
  { value: 'prefer_not_to_say', label: 'Prefer not to say' },
]

export const EDUCATIONS = [
  EMPTY_OPTION,
  { value: 'high_school', label: 'High School' },
  { value: 'some_college', label: 'Some College' },
  { value: 'bachelors', label: "Bachelor's" },
  { value: 'masters', label: "Master's" },
  { value: 'phd', label: 'PhD' },
  { value: 'other', label: 'Other' },
]

/**
 * Has no blank entry, unlike the lists above, so an empty value matches none of these options.
 */
export const TECHNICAL_LEVELS = [
  { value: 'non_technical', label: 'Non-technical' },
  { value: 'somewhat_technical', label: 'Somewhat technical' },
  { value: 'technical', label: 'Technical' },
  { value: 'developer', label: 'Developer/Engineer' },
]

export const RESPONSE_LENGTHS = [
  { value: 'concise', label: 'Concise — keep it short' },
  { value: 'balanced', label: 'Balanced — natural length' },
  { value: 'detailed', label: 'Detailed — full picture' },
]

/**
 * Plain IANA time zone names instead of value and label pairs, so code that displays them has to
 * supply its own labels.
 */
export const PROFILE_TIMEZONES = [
  'America/New_York',
  'America/Chicago',
  'America/Denver',
  'America/Los_Angeles',
  'America/Phoenix',
  'Pacific/Honolulu',
  'Europe/London',
  'Europe/Paris',
  'Asia/Kolkata',
  'Asia/Tokyo',
  'Australia/Sydney',
]
