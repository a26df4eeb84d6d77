export {
  readLists as readSettingsLists,
  readSettings,
  type AccountSettings,
} from './account/accountSettings.ts'
export {
  chromeBarsFlags,
  chromeBarsFromFlags,
  chromeBarsLabel,
  type ChromeBars,
} from './appearance/theme/chromeBars.ts'
export { choosePreset } from './appearance/theme/colourEdits.ts'
export { reloadThemeStyleSheet } from './appearance/theme/reloadThemeStyleSheet.ts'
export { THEME_PRESETS, type ThemePreset } from './appearance/theme/presets.ts'
export {
  themeVariables,
  type ThemeDefaults,
  type ThemeSettings,
} from './appearance/theme/themeVariables.ts'
export { hasSetupContent } from './guided-setup/fields.ts'
export { GuidedSetup } from './guided-setup/index.ts'
export type { GuidedSetupSuggestion } from './guided-setup/run.ts'
export { INDUSTRIES, loadSpecialties, type Specialty } from './knowledge/industries.ts'
export { DEFAULT_PERSONA, findPersona, PERSONAS, type Persona } from './personas/personas.ts'
export {
  EDUCATIONS,
  GENDERS,
  PROFILE_TIMEZONES,
  PRONOUNS,
  RESPONSE_LENGTHS,
  TECHNICAL_LEVELS,
} from './profile/details/choices.ts'
