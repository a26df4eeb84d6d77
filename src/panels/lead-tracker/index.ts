export { CrmOwnershipLines } from './CrmOwnershipLines.tsx'
export {
  LEAD_STAGES,
  leadDisplayName,
  leadStageLabel,
  leadFields,
  type CrmOwner,
  type Lead,
  type LeadSourceLink,
} from './leads.ts'
