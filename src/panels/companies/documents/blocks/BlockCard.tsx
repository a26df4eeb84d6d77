import { memo } from 'react'
import { useActionRunner } from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  Card,
  CheckboxField,
  IconButton,
  ActionError,
  Section,
  useIsPhone,
} from '../../../../kit/ui/index.ts'
import { ContainerStyleEditor } from '../appearance/ContainerStyleEditor.tsx'
import type { BlockConfig } from '../records.ts'
import { getBlockTypeDetails } from '../vocabulary.ts'
import { getBlockName } from './blocks.ts'
import { BlockFields, type BlockFieldsProps } from './BlockFields.tsx'

export interface BlockCardProps extends BlockFieldsProps {
  isFirst: boolean
  isLast: boolean
  active: boolean
  /** Colors that the color fields suggest. */
  swatches: readonly string[]
}

/** Card with the fields and buttons for editing one block of a document or template. */
export const BlockCard = memo(function BlockCard(props: BlockCardProps) {
  const { block, blockActions, active } = props
  const isPhone = useIsPhone()
  const { badge, hint } = getBlockTypeDetails(block.block_type)
  const name = getBlockName(block)
  const blockCard = (
    <Card
      className="qv-document-section-editor"
      // On phones, the name is already displayed above the card. There, the title tells what a click
      // on it does.
      title={isPhone ? 'Show on the page' : name}
      endContent={<Badge pill>{badge}</Badge>}
      note={hint}
      selected={active}
      data-hidden={block.is_visible ? undefined : ''}
      onOpen={() => blockActions.showOnPage(block.id)}
    >
      <BlockCardBody {...props} />
    </Card>
  )
  if (!isPhone) return blockCard
  // Phones show a list of names, each of which expands into the card.
  return (
    <li className="qv-document-section-fold">
      <Section
        title={block.is_visible ? name : `${name} · hidden`}
        hidesTitleFromAssistant
        mountOnOpen
      >
        {/* `Card` renders a list item, so it needs a list around it. */}
        <ul className="qv-cards">{blockCard}</ul>
      </Section>
    </li>
  )
})

function BlockCardBody(props: BlockCardProps) {
  const { block, blockActions, isFirst, isLast, areButtonsDisabled } = props
  const { id } = block
  const name = getBlockName(block)
  return (
    <>
      <BlockFields {...props} />
      <Section title="Appearance" className="qv-section-quiet" hidesTitleFromAssistant mountOnOpen>
        <BlockAppearanceEditor {...props} />
      </Section>
      <div className="qv-doc-card-actions">
        <IconButton
          icon={<span aria-hidden="true">↑</span>}
          label={`Move ${name} up`}
          title="Move up"
          disabled={areButtonsDisabled || isFirst}
          onClick={() => blockActions.move(id, -1)}
        />
        <IconButton
          icon={<span aria-hidden="true">↓</span>}
          label={`Move ${name} down`}
          title="Move down"
          disabled={areButtonsDisabled || isLast}
          onClick={() => blockActions.move(id, 1)}
        />
        <Button
          tone="quiet"
          size="small"
          disabled={areButtonsDisabled}
          onClick={() =>
            blockActions.patchBlockAndShowError(id, ({ is_visible }) => ({
              is_visible: is_visible ? 0 : 1,
            }))
          }
        >
          {block.is_visible ? 'Hide' : 'Show'}
        </Button>
        <Button
          tone="quiet"
          size="small"
          disabled={areButtonsDisabled}
          onClick={() => blockActions.remove(id)}
        >
          Remove
        </Button>
      </div>
    </>
  )
}

/** Settings for the appearance of a document's block. */
function BlockAppearanceEditor({
  block: { id, config },
  blockActions,
  isReadOnly,
  swatches,
}: BlockCardProps) {
  const action = useActionRunner()
  // One click can start two saves: it changes a setting, and also blurs a text field that then saves
  // its text. `run` would ignore the second save, so this uses `runAlways`.
  const saveBlockConfig = (changes: BlockConfig) =>
    void action.runAlways('change', () =>
      blockActions.patchBlock(id, (latest) => ({ config: { ...latest.config, ...changes } })),
    )
  return (
    <>
      <ContainerStyleEditor
        value={config?.surface ?? {}}
        swatches={swatches}
        disabled={isReadOnly}
        resetLabel="Use template style"
        onChange={(surface) => saveBlockConfig({ surface })}
      />
      <CheckboxField
        label="Start on a new page"
        value={config?.page_break_before === true}
        disabled={isReadOnly}
        onChange={(page_break_before) => saveBlockConfig({ page_break_before })}
      />
      <ActionError>{action.error}</ActionError>
    </>
  )
}
