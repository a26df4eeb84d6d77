/*
 * Defines the setup dialog, whose component is imported when `load` runs.
 */
import { defineDialog } from '../../kit/panels/index.ts'

export const setupWizard = defineDialog({
  name: 'setup_wizard',
  load: () => import('./SetupWizard.tsx'),
})
