export { readAccountSettings, type AccountSettings } from './account/accountSettings.ts'
export { readSettingsLists } from './account/settingsLists.ts'
export { chromeBarsFlags, chromeBarsFromFlags } from './appearance/theme/chromeBars.ts'
export { getSettingsForThemePreset } from './appearance/theme/colorEdits.ts'
export { reloadThemeStyleSheet } from './appearance/theme/reloadThemeStyleSheet.ts'
export { THEME_PRESETS } from './appearance/theme/presets.ts'
export { getThemeCssVariables, type ThemeDefaults } from './appearance/theme/themeVariables.ts'
export { hasSetupContent } from './guided-setup/fields.ts'
export { GuidedSetup } from './guided-setup/index.ts'
export type { GuidedSetupSuggestion } from './guided-setup/run.ts'
export { INDUSTRIES, loadSpecialties, type Specialty } from './knowledge/industries.ts'
export { DEFAULT_PERSONA, findPersona, PERSONAS, type Persona } from './personas/personas.ts'
export {
  EDUCATIONS,
  GENDERS,
  PRONOUNS,
  RESPONSE_LENGTHS,
  TECHNICAL_LEVELS,
} from './profile/details/choices.ts'
