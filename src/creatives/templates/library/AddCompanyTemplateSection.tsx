import { useUploadPolicy } from '../../../files/index.ts'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { Button, HintText, Section, SelectFilesButton, Toolbar } from '../../../kit/ui/index.ts'
import { createTemplateFromDocument } from '../../../panels/companies/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useTemplateActions } from '../useTemplateActions.ts'
import { NO_COMPANY } from './companyTemplates.ts'
import { useIsOpenDesignSaved } from './useIsOpenDesignSaved.ts'

interface AddCompanyTemplateProps {
  companyId: number
  onAdded: () => unknown
}

/** Lets the user add a design or a document to the templates of a company. */
export function AddCompanyTemplateSection({ companyId, onAdded }: AddCompanyTemplateProps) {
  const { busy, design, showTab, toast } = useStudio()
  const { runExclusive } = useTemplateActions()
  // `createTemplateFromDocument` checks the file against these rules.
  const areUploadRulesLoaded = useUploadPolicy('company_documents').policy !== null
  const isOpenDesignSaved = useIsOpenDesignSaved()
  // Designs are copied to other tools in their "Connections" section, so open it and explain what
  // to do there.
  const openDesignConnections = () => {
    showTab('Designs')
    design.showSection('Connections')
    toast(
      'Choose Company Templates as the destination, enable the editable layout copy, then review before sharing.',
      'info',
    )
  }
  const uploadTemplate = ([file]: File[]) =>
    runExclusive(async () => {
      if (!file) return
      const importPromise = createTemplateFromDocument(companyId, file)
      toast('Reading your template. This may take a few minutes.', 'info', importPromise)
      await importPromise
      emitResourceChanged(['company_documents'])
      await onAdded()
      toast(
        'Imported into Company Documents. Review the draft, then choose Use in Creatives to adapt a copy.',
      )
    })
  return (
    <Section className="qv-section-quiet" icon="add" title="Add a company template">
      <Toolbar>
        <Button size="small" disabled={busy || !isOpenDesignSaved} onClick={openDesignConnections}>
          Save open design to Company Templates
        </Button>
        <SelectFilesButton
          size="small"
          accept=".pdf,.doc,.docx"
          disabled={busy || companyId === NO_COMPANY || !areUploadRulesLoaded}
          onFiles={(files) => void uploadTemplate(files)}
        >
          Upload PDF / Word template
        </SelectFilesButton>
      </Toolbar>
      {companyId === NO_COMPANY && (
        <HintText>Choose a company before uploading a document.</HintText>
      )}
      {!isOpenDesignSaved && (
        <HintText>Save your open design before adding it as a reusable template.</HintText>
      )}
    </Section>
  )
}
