import { PlainList } from '../../kit/ui/lists/PlainList.tsx'
import { getCrmOwnerTexts, type OwnedSource } from './crmOwnership.ts'
import './crm-ownership.css'

interface CrmOwnershipLinesProps {
  sources: readonly OwnedSource[]
}

/** Shows who owns a lead in each CRM that it's linked to. */
export function CrmOwnershipLines({ sources }: CrmOwnershipLinesProps) {
  const lines = getCrmOwnerTexts(sources)
  if (lines.length === 0) return null
  return (
    <PlainList className="qv-crm-ownership">
      {lines.map((line, position) => (
        <li key={position}>{line}</li>
      ))}
    </PlainList>
  )
}
