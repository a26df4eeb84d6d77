import { useRecord } from '../../../kit/data/index.ts'
import { Headset } from 'lucide-react'
import { Hint, RecordStates, Section } from '../../../kit/ui/index.ts'
import { KnowledgeEditor } from './KnowledgeEditor.tsx'
import { loadKnowledge } from './knowledge.ts'
import './support.css'

/** Approved answers of one company for all channels. They load when the section is expanded. */
export const SupportKnowledge = ({ companyId }: { companyId: number }) => (
  <Section title="Company support knowledge" icon={<Headset aria-hidden="true" />} mountOnOpen>
    <Hint>
      Give your assistants the same approved answers across phone, email, website chat and Quorvin
      chat.
    </Hint>
    <LoadedKnowledgeEditor key={companyId} companyId={companyId} />
  </Section>
)

function LoadedKnowledgeEditor({ companyId }: { companyId: number }) {
  const record = useRecord(['support knowledge', companyId], (signal) =>
    loadKnowledge(companyId, signal),
  )
  return (
    <RecordStates load={record}>
      {(first) => <KnowledgeEditor companyId={companyId} savedRecord={first} />}
    </RecordStates>
  )
}
