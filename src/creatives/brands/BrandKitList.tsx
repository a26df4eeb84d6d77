import { Card, HelpTrigger, Row, Toolbar, ToolWelcome } from '../../kit/ui/index.ts'
import { newBrandKit } from '../document/brand.ts'
import { BrandKitLogo } from '../home/BrandKitLogo.tsx'
import { BRANDS_WELCOME } from '../intro.ts'
import type { CreativeWorkspaceItem } from '../items/records.ts'
import { useWorkspaceItems } from '../items/useCreativeWorkspace.ts'
import { CreativeLibrary } from '../kit/CreativeLibrary.tsx'
import { RemoveItemButton } from '../kit/RemoveItemButton.tsx'
import { useSearchableLibraryState } from '../kit/useSearchableLibraryState.ts'
import { useOpenItemProps } from '../kit/useOpenItemProps.ts'
import { CreateButtons } from '../kit/CreateButtons.tsx'
import { useStudio } from '../panel/useStudio.ts'
import { RowPicture } from '../render/RowPicture.tsx'
import { useBrandKitActions } from './brandKitEditor.ts'

const PLAN_PROMPT =
  'Help me plan a brand kit for my business. Ask about my existing logo, colors and style before proposing changes.'

/** The list of saved brand kits. */
export function BrandKitList() {
  const { busy, prefillChat } = useStudio()
  const { confirmDiscard, startNewKit } = useBrandKitActions()
  const items = useWorkspaceItems()
  const kits = items.data?.filter(({ kind }) => kind === 'brand')
  const library = useSearchableLibraryState({
    load: items,
    items: kits,
    getName: ({ name }) => name,
  })
  const confirmAndStartNewKit = () => {
    if (confirmDiscard()) startNewKit(newBrandKit())
  }
  const actions = [
    { label: 'Create a brand kit', disabled: busy, onClick: confirmAndStartNewKit },
    { label: 'Plan with Quorvin', disabled: busy, onClick: () => prefillChat(PLAN_PROMPT) },
  ]
  return (
    <>
      {library.all.length > 0 && (
        <Toolbar>
          <h3 className="qv-brand-heading">
            Your brand kits{' '}
            <HelpTrigger variant="assistant-help" title="Using brand kits">
              <p>
                Brand kits are private reusable resources. Applying a kit changes the open design
                draft; save after reviewing. Existing designs retain their saved appearance when you
                edit a kit.
              </p>
            </HelpTrigger>
          </h3>
          <CreateButtons actions={actions} />
        </Toolbar>
      )}
      <CreativeLibrary
        library={library}
        label="brand kits"
        note="Showing brand kits in your workspace."
        emptyState={
          <ToolWelcome content={BRANDS_WELCOME} actions={actions}>
            <p>
              Start with your business name. Add your logo, colors and fonts when you are ready.
            </p>
          </ToolWelcome>
        }
      >
        {(kit, isCard) => <BrandKitEntry key={kit.id} kit={kit} isCard={isCard} />}
      </CreativeLibrary>
    </>
  )
}

interface BrandEntryProps {
  kit: CreativeWorkspaceItem
  isCard: boolean
}

function BrandKitEntry({ kit, isCard }: BrandEntryProps) {
  const { busy } = useStudio()
  const { editor, openKit } = useBrandKitActions()
  const { id, name, revision, brand_thumbnail } = kit
  const { note, onOpen } = useOpenItemProps({
    open: () => openKit(id),
    noteUnlessOpening: `Saved brand kit · Version ${revision}`,
  })
  const brandLogo = (
    <span className="qv-brand-logo">
      <BrandKitLogo logo={brand_thumbnail} name={name} />
    </span>
  )
  const entryProps = {
    title: name,
    note,
    onOpen: busy ? undefined : onOpen,
    actions: <RemoveItemButton name={name} onRemove={() => editor.remove(kit)} />,
  }
  return isCard ? (
    <Card {...entryProps} picture={brandLogo} />
  ) : (
    <Row {...entryProps} startContent={<RowPicture>{brandLogo}</RowPicture>} />
  )
}
