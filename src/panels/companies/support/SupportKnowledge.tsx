import { useLoadRecord } from '../../../kit/data/index.ts'
import { Headset } from 'lucide-react'
import { HintText, RecordOrStatus, Section } from '../../../kit/ui/index.ts'
import { SupportKnowledgeEditor } from './SupportKnowledgeEditor.tsx'
import { loadSupportKnowledge } from './knowledge.ts'
import './support.css'

/** Approved answers of one company for all channels. They load when the section is expanded. */
export const SupportKnowledge = ({ companyId }: { companyId: number }) => (
  <Section title="Company support knowledge" icon={<Headset aria-hidden="true" />} mountOnOpen>
    <HintText>
      Give your assistants the same approved answers across phone, email, website chat and Quorvin
      chat.
    </HintText>
    <SupportKnowledgeLoader key={companyId} companyId={companyId} />
  </Section>
)

function SupportKnowledgeLoader({ companyId }: { companyId: number }) {
  const record = useLoadRecord(['support knowledge', companyId], (signal) =>
    loadSupportKnowledge(companyId, signal),
  )
  return (
    <RecordOrStatus loadState={record}>
      {(savedRecord) => <SupportKnowledgeEditor companyId={companyId} savedRecord={savedRecord} />}
    </RecordOrStatus>
  )
}
