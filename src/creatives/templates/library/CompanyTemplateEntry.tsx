import { FileText } from 'lucide-react'
import { Button, Card, Row } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { useOpenItemProps } from '../../kit/useOpenItemProps.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useTemplateActions } from '../useTemplateActions.ts'
import { copyCompanyTemplate, type CompanyTemplate } from './companyTemplates.ts'

interface CompanyTemplateEntryProps {
  template: CompanyTemplate
  companyId: number
  isCard: boolean
  /** Called when the user copies the template or asks the assistant about it. */
  onUseOrDiscuss: () => void
}

/** A document template of a company, as a card or as a row of a list. */
export function CompanyTemplateEntry(props: CompanyTemplateEntryProps) {
  const { template, companyId, isCard, onUseOrDiscuss } = props
  const { busy, prefillChat } = useStudio()
  const { id, name, doc_type, status } = template
  const copyTemplateAndOpenDesign = useCopyCompanyTemplate(companyId, template)
  const { note, onOpen } = useOpenItemProps({
    open() {
      onUseOrDiscuss()
      return copyTemplateAndOpenDesign()
    },
    noteUnlessOpening: `${titleCaseKey(doc_type) || 'Document'} · ${titleCaseKey(status) || 'Saved template'}`,
  })
  const askAboutTemplate = () => {
    onUseOrDiscuss()
    prefillChat(
      `Read Company template #${id} for company #${companyId} using creative_inspect company_id=${companyId} company_template_id=${id}. Explain how I can reuse it in Creatives without modifying the original.`,
    )
  }
  const entryProps = {
    startContent: <FileText />,
    title: name,
    note,
    actions: (
      <>
        <Button tone="primary" size="small" disabled={busy} onClick={onOpen}>
          Use in Creatives
        </Button>
        <Button tone="quiet" size="small" disabled={busy} onClick={askAboutTemplate}>
          Discuss with Quorvin
        </Button>
      </>
    ),
  }
  return isCard ? <Card {...entryProps} /> : <Row {...entryProps} />
}

/** Returns a function that copies a template into a new design, and opens that design. */
function useCopyCompanyTemplate(companyId: number, template: CompanyTemplate) {
  const { openDesign, toast } = useStudio()
  const { runExclusive } = useTemplateActions()
  return async () => {
    const designId = await runExclusive(() => copyCompanyTemplate(companyId, template))
    // If the template couldn't be copied, the user has already seen the error.
    if (designId === null) return
    // Designs can't be opened while an action is running, so only do this now.
    const isOpen = await openDesign(designId)
    toast(
      `An independent design copy was created. ${isOpen ? 'Review its layout before saving a reusable template.' : 'You’ll find it in Designs.'}`,
    )
  }
}
