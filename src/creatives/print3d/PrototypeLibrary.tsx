import { Box } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { ArtworkImage, Card, HelpTrigger, Row, Toolbar, ToolWelcome } from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { PRINTS_WELCOME } from '../intro.ts'
import type { CreativeWorkspaceItem } from '../items/records.ts'
import { useWorkspaceItems } from '../items/useCreativeWorkspace.ts'
import { CreativeLibrary } from '../kit/CreativeLibrary.tsx'
import { useReturnFocusToRememberedRow } from '../kit/focusRememberedRow.ts'
import { useSearchableLibraryState } from '../kit/useSearchableLibraryState.ts'
import { useOpenItemProps } from '../kit/useOpenItemProps.ts'
import { CreateButtons } from '../kit/CreateButtons.tsx'
import { useStudio } from '../panel/useStudio.ts'
import { RowPicture } from '../render/RowPicture.tsx'
import { ModelImportButtons } from './ModelImportButtons.tsx'
import type { PrototypeImport } from './usePrototypeImport.ts'
import { PLAN_PROMPT } from './prompts.ts'
import { newCadDocument } from './prototype.ts'
import { usePrototypeActions } from './usePrototype.ts'

/** Lists all saved 3D prototypes, with buttons to create new ones. */
export function PrototypeLibrary({ imports }: { imports: PrototypeImport }) {
  const { busy, prefillChat } = useStudio()
  const { start } = usePrototypeActions()
  const items = useWorkspaceItems()
  useReturnFocusToRememberedRow()
  // Reload the list when it is displayed again, because a model may have been finished while
  // another prototype was open.
  const reloadPrototypes = useEffectEvent(() => {
    if (items.data) void items.reload()
  })
  useEffect(() => reloadPrototypes(), [])
  // The service calls prototypes "cad".
  const prototypes = items.data?.filter(({ kind }) => kind === 'cad')
  const library = useSearchableLibraryState({
    load: items,
    items: prototypes,
    getName: ({ name }) => name,
  })
  const actions = [
    { label: 'Start a prototype', disabled: busy, onClick: () => start(newCadDocument()) },
    { label: 'Plan with Quorvin', disabled: busy, onClick: () => prefillChat(PLAN_PROMPT) },
  ]
  return (
    <>
      <Toolbar>
        {library.all.length > 0 && <CreateButtons actions={actions} />}
        <ModelImportButtons
          imports={imports}
          uploadLabel="Upload a model"
          myFilesLabel="Import from Files"
        />
        <HelpTrigger variant="assistant-help" title="Importing 3D models">
          <p>
            <strong>STL models:</strong> up to 25 MB and 2,000,000 triangles.
          </p>
          <p>
            <strong>ZIP archives:</strong> upload a ZIP file of STL models, then choose one.
          </p>
          <p>
            <strong>Older Quorvin backups:</strong> prototype settings as a JSON file, up to 1 MB.
            Your account’s upload limits also apply.
          </p>
        </HelpTrigger>
      </Toolbar>
      <CreativeLibrary
        library={library}
        label="prototypes"
        note="Showing prototypes in your workspace."
        emptyState={<ToolWelcome content={PRINTS_WELCOME} actions={actions} />}
      >
        {(item, isCard) => <PrototypeEntry key={item.id} item={item} isCard={isCard} />}
      </CreativeLibrary>
    </>
  )
}

interface EntryProps {
  item: CreativeWorkspaceItem
  isCard: boolean
}

function PrototypeEntry({ item, isCard }: EntryProps) {
  const { busy } = useStudio()
  const { runExclusive, open } = usePrototypeActions()
  const { id, name, revision, reference_file_id: reference } = item
  const { note, onOpen } = useOpenItemProps({
    open: () => runExclusive(() => open(id)),
    noteUnlessOpening: `Version ${revision} · ${reference ? 'Reference image' : 'Open prototype'}`,
  })
  const prototypeThumbnail = (
    <span className="qv-print-thumb">
      {reference ? (
        <ArtworkImage
          loading="lazy"
          src={path`/api/creatives/artwork/${reference}/preview`}
          alt={`${name} reference`}
        />
      ) : (
        <Box aria-hidden="true" />
      )}
    </span>
  )
  const entryProps = {
    title: name,
    note,
    onOpen: busy ? undefined : onOpen,
  }
  return isCard ? (
    <Card {...entryProps} picture={prototypeThumbnail} />
  ) : (
    <Row {...entryProps} startContent={<RowPicture>{prototypeThumbnail}</RowPicture>} />
  )
}
