import type { Role } from '../../lib/session.ts'

export const PROFILE_TABS = [
  { value: 'profile', label: 'Profile' },
  { value: 'email', label: 'Communications' },
  { value: 'news', label: 'News Preferences' },
  { value: 'facts', label: 'People & Dates', notForClients: true },
  { value: 'referrals', label: 'Friends & Family', notForClients: true },
  { value: 'privacy', label: 'Privacy & Safety' },
] as const

export type ProfileTab = (typeof PROFILE_TABS)[number]['value']

export const getProfileTabs = (role: Role) =>
  PROFILE_TABS.filter((tab) => role !== 'client' || !('notForClients' in tab))

/**
 * Returns the tab with which the profile panel opens. If a section is requested, that is
 * "Communications", because all sections are on this tab. If the requested tab is unknown or not
 * available to the user's role, the first tab opens.
 */
export function getInitialProfileTab(
  role: Role,
  requestedTab: string,
  section: string | null,
): ProfileTab {
  const tab = getProfileTabs(role).find(({ value }) => value === (section ? 'email' : requestedTab))
  return tab?.value ?? 'profile'
}
