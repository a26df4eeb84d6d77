import { useMemo } from 'react'
import { Button, Cards } from '../../../../kit/ui/index.ts'
import { DESIGN_DEFAULTS, readDocumentDesign } from '../page/design.ts'
import type { DocumentBlock } from '../records.ts'
import { BlockCard } from './BlockCard.tsx'
import type { BlockFieldsProps } from './BlockFields.tsx'

interface BlockCardListProps extends Omit<BlockFieldsProps, 'block'> {
  blocks: readonly DocumentBlock[]
  activeBlockId: number | null
}

/** The cards for editing all blocks of a document, in order. Includes hidden blocks. */
export function BlockCardList({ blocks, activeBlockId, ...cardProps }: BlockCardListProps) {
  const { openChooser, areButtonsDisabled, isReadOnly } = cardProps
  const accent = readDocumentDesign(blocks).accent ?? DESIGN_DEFAULTS.accent
  const swatches = useMemo(() => [accent, '#ffffff', '#f3f4f6'], [accent])
  return (
    <>
      <Cards size="wide" className="qv-doc-sections">
        {blocks.map((block, index) => (
          <BlockCard
            key={block.editor_key}
            {...cardProps}
            block={block}
            swatches={swatches}
            isFirst={index === 0}
            isLast={index === blocks.length - 1}
            active={block.id === activeBlockId}
          />
        ))}
      </Cards>
      {!isReadOnly && (
        <div className="qv-doc-buttons">
          <Button disabled={areButtonsDisabled} onClick={() => openChooser({ what: 'block type' })}>
            + Add section
          </Button>
          <Button
            disabled={areButtonsDisabled}
            onClick={() => openChooser({ what: 'clause', replacedBlockId: null })}
          >
            + Add clause
          </Button>
        </div>
      )}
    </>
  )
}
