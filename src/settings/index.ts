export { reloadThemeStyleSheet } from './appearance/theme/reloadThemeStyleSheet.ts'
export { THEME_PRESETS, type ThemePreset } from './appearance/theme/presets.ts'
export { INDUSTRIES } from './knowledge/industries.ts'
export { PERSONAS, type Persona } from './personas/personas.ts'
