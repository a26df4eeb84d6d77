import { createNotesConflictCheck } from '../../../kit/data/createNotesConflictCheck.ts'
import { patchLatestRecord } from '../../../kit/data/patchLatestRecord.ts'
import { id, list, toTextOrEmpty, type Fields } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { fillMissingBusinessHours, parseBusinessHours } from '../businessHours.ts'
import { readCompany, type Company } from '../company.ts'
import { loadProfileForSaving, requestCompanies } from '../companyRequests.ts'
import { buildCompanyProfileRequestBody, type ProfileValues, type SharedValues } from './profile.ts'

/**
 * Saves the user's changes to a company's profile. They are applied to the latest record, because
 * colleagues may have changed it. Returns the saved profile.
 */
export async function saveProfile(
  profile: ProfileValues,
  originalValues: SharedValues,
  changes: Partial<ProfileValues>,
  notesConflictChecks: NotesConflictChecks,
): Promise<ProfileValues> {
  const latestProfile = await loadProfileForSaving(profile.id)
  throwIfNotesConflict(latestProfile, originalValues, changes, notesConflictChecks)
  const body = buildCompanyProfileRequestBody(latestProfile, originalValues, changes)
  await postCompanyProfile(profile.id, body)
  return {
    ...profile,
    ...readCompany(body),
    hours: fillMissingBusinessHours(parseBusinessHours(toTextOrEmpty(body['business_hours']))),
    users: list(id)(body['users']),
    staff_users: list(id)(body['staff_users']),
  }
}

/** Throws if both the user and a colleague have changed the same notes. */
function throwIfNotesConflict(
  latestProfile: Fields,
  originalValues: SharedValues,
  changes: Partial<ProfileValues>,
  notesConflictChecks: NotesConflictChecks,
): void {
  for (const name of ['staff_notes', 'admin_notes'] as const) {
    const newNotes = changes[name]
    if (newNotes === undefined) continue
    const latestNotes = toTextOrEmpty(latestProfile[name])
    notesConflictChecks[name](latestNotes, newNotes, originalValues[name])
  }
}

type NotesConflictChecks = ReturnType<typeof createNotesConflictChecks>

/**
 * Creates the conflict check for each notes field of a company. Keep them as long as the form is
 * open: they remember which notes of a colleague the user has already seen in an error message.
 * Saving again then overwrites these notes.
 */
export const createNotesConflictChecks = () => ({
  staff_notes: createNotesConflictCheck(),
  admin_notes: createNotesConflictCheck(),
})

/** Changes single fields of a company. */
export const changeCompanyFields = (companyId: number, changes: Partial<Company>) =>
  patchLatestRecord({
    loadLatest: () => loadProfileForSaving(companyId),
    changes,
    save: (company) => postCompanyProfile(companyId, company),
  })

const postCompanyProfile = (companyId: number, body: Fields) =>
  requestCompanies(path`/api/companies/${companyId}/profile-json`, {
    ...PROFILE_ERROR_MESSAGES,
    method: 'POST',
    json: body,
    isSuccess: ({ success }) => success === true,
  })

/** Error messages for saving a company's profile, also when the company is created. */
export const PROFILE_ERROR_MESSAGES = {
  errorMessageSources: ['firstFieldError', 'error'],
  fallbackMessage:
    'Quorvin could not confirm the save. Reopen the company list to check before retrying.',
  unreachable:
    'The connection ended before Quorvin confirmed the save. Check Company Manager before retrying.',
} as const
