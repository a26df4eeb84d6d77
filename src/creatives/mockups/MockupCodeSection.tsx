import { Button, HintText, Section, ServiceDownload, Toolbar } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import type { CreativeDesign } from '../document/records.ts'
import { useStudio } from '../panel/useStudio.ts'
import { getMockupCodePrompt } from './prompts.ts'

/** Offers the working version of a mockup as a download, or as a starting point for real code. */
export function MockupCodeSection({ design }: { design: CreativeDesign }) {
  const { prefillChat } = useStudio()
  const { id, revision, document } = design
  return (
    <Section icon="download" title="Code & development handoff">
      <Toolbar>
        <ServiceDownload href={path`/api/creatives/interactive/${id}/download`}>
          Download working HTML
        </ServiceDownload>
        <Button
          tone="quiet"
          onClick={() => prefillChat(getMockupCodePrompt(document.title, id, revision))}
        >
          Build code with Quorvin
        </Button>
      </Toolbar>
      <HintText>
        HTML includes its styles and scripts. Real authentication, data and services require
        implementation.
      </HintText>
    </Section>
  )
}
