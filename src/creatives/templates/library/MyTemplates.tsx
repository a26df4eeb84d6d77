import { LayoutTemplate } from 'lucide-react'
import { useLoad } from '../../../kit/data/index.ts'
import { Card, Row, ToolWelcome } from '../../../kit/ui/index.ts'
import { readCreativeDocument } from '../../document/readDesign.ts'
import type { CreativeDocument } from '../../document/records.ts'
import { TEMPLATES_WELCOME } from '../../intro.ts'
import { loadWorkspaceItem } from '../../items/loadWorkspaceItem.ts'
import type { CreativeWorkspaceItem } from '../../items/records.ts'
import { removeWorkspaceItem } from '../../items/removeWorkspaceItem.ts'
import { useWorkspaceItems } from '../../items/useCreativeWorkspace.ts'
import { CreativeLibrary } from '../../kit/CreativeLibrary.tsx'
import { RemoveItemButton } from '../../kit/RemoveItemButton.tsx'
import { useSearchableLibraryState } from '../../kit/useSearchableLibraryState.ts'
import { useOpenItemProps } from '../../kit/useOpenItemProps.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { CreativeCardArt } from '../../render/CreativeCardArt.tsx'
import { copyDocumentWithNewTitle } from '../copyDocumentWithNewTitle.ts'
import { RenderWhenVisible } from '../starters/RenderWhenVisible.tsx'
import '../starters/starters.css'
import { useTellAssistantAboutTemplates } from '../useTellAssistantAboutTemplates.ts'
import { useTemplateActions } from '../useTemplateActions.ts'

/** Lists the design templates that the user has saved. */
export function MyTemplates() {
  const items = useWorkspaceItems()
  const templates = items.data?.filter(({ kind }) => kind === 'template')
  const library = useSearchableLibraryState({
    load: items,
    items: templates,
    getName: ({ name }) => name,
  })
  useTellAssistantAboutTemplates({ template_view: 'My Templates' }, library.matches)
  return (
    <CreativeLibrary
      library={library}
      label="my templates"
      accessibleName="My templates"
      noMatchesTitle="No matching templates"
      note="Showing templates in your workspace."
      className="qv-my-templates"
      emptyState={
        <ToolWelcome content={TEMPLATES_WELCOME}>
          <p>
            Your reusable layouts will appear here. Start with a starter template, or open Add a
            reusable template above.
          </p>
        </ToolWelcome>
      }
    >
      {(item, isCard) => <TemplateEntry key={item.id} item={item} isCard={isCard} />}
    </CreativeLibrary>
  )
}

interface TemplateEntryProps {
  item: CreativeWorkspaceItem
  isCard: boolean
}

function TemplateEntry({ item, isCard }: TemplateEntryProps) {
  const { busy, scope } = useStudio()
  const { startDesign, runExclusive } = useTemplateActions()
  const { id, name, revision } = item
  const startDesignFromTemplate = async () => {
    const document = await runExclusive(() => loadTemplate(id))
    // Designs can't be opened while an action is running, so only do this now. If the template
    // couldn't be loaded, the user has already seen the error.
    if (document) await startDesign(copyDocumentWithNewTitle(document))
  }
  const { note, onOpen } = useOpenItemProps({
    open: startDesignFromTemplate,
    noteUnlessOpening: `Version ${revision} · Use template`,
  })
  const entryProps = {
    title: name,
    note,
    onOpen: busy ? undefined : onOpen,
    actions: <RemoveItemButton name={name} onRemove={() => removeWorkspaceItem(item, scope)} />,
  }
  return isCard ? (
    <Card
      {...entryProps}
      picture={
        <RenderWhenVisible>
          <TemplatePreview item={item} />
        </RenderWhenVisible>
      }
    />
  ) : (
    <Row {...entryProps} startContent={<LayoutTemplate />} />
  )
}

async function loadTemplate(id: number, signal?: AbortSignal): Promise<CreativeDocument> {
  const item = await loadWorkspaceItem(id, signal)
  const document = readCreativeDocument(item?.data)
  if (!document) throw new Error('This template could not be opened. Please try again.')
  return document
}

function TemplatePreview({ item: { id, revision } }: Pick<TemplateEntryProps, 'item'>) {
  const { data } = useLoad(['template art', id, revision], (signal) => loadTemplate(id, signal))
  return data ? (
    <CreativeCardArt page={data} />
  ) : (
    <LayoutTemplate size={40} strokeWidth={1.3} aria-hidden="true" />
  )
}
