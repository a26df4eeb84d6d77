export { CrmOwnershipLines } from './CrmOwnershipLines.tsx'
export { leadDisplayName, leadStageLabel, leadFields } from './leads.ts'
