export { CrmOwnershipLines } from './CrmOwnershipLines.tsx'
export {
  LEAD_STAGES,
  leadDisplayName,
  leadStageLabel,
  type CrmOwner,
  type Lead,
  type LeadSourceLink,
} from './leads.ts'
