/**
 * Defines the tabs of the settings. `SettingsTab` is derived from this list, so a new entry
 * extends both the type and what `parseSettingsTab` accepts.
 */
export const ACCOUNT_SETTINGS_TABS = [
  { value: 'persona', label: 'AI Persona' },
  { value: 'knowledge', label: 'Knowledge Focus' },
  { value: 'appearance', label: 'Appearance' },
  { value: 'import', label: 'Import Chats' },
  { value: 'clients', label: 'Client Capabilities' },
] as const

export type SettingsTab = (typeof ACCOUNT_SETTINGS_TABS)[number]['value']

/**
 * Null, undefined or an unknown name gives 'persona'.
 */
export const parseSettingsTab = (name: string | null | undefined): SettingsTab =>
  ACCOUNT_SETTINGS_TABS.find(({ value }) => value === name)?.value ?? 'persona'
