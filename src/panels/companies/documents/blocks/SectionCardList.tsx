import { useMemo } from 'react'
import { Button, Cards } from '../../../../kit/ui/index.ts'
import { DESIGN_DEFAULTS, readDocumentDesign } from '../page/design.ts'
import type { DocumentBlock } from '../records.ts'
import { SectionCard } from './SectionCard.tsx'
import type { SectionContentProps } from './SectionContent.tsx'

interface SectionCardListProps extends Omit<SectionContentProps, 'block'> {
  blocks: readonly DocumentBlock[]
  activeId: number | null
}

/** The cards for editing all sections of a document, in order. Includes hidden sections. */
export function SectionCardList({ blocks, activeId, ...cardProps }: SectionCardListProps) {
  const { openChooser, areButtonsDisabled, isReadOnly } = cardProps
  const accent = readDocumentDesign(blocks).accent ?? DESIGN_DEFAULTS.accent
  const swatches = useMemo(() => [accent, '#ffffff', '#f3f4f6'], [accent])
  return (
    <>
      <Cards size="wide" className="qv-doc-sections">
        {blocks.map((block, index) => (
          <SectionCard
            key={block.editor_key}
            {...cardProps}
            block={block}
            swatches={swatches}
            isFirst={index === 0}
            isLast={index === blocks.length - 1}
            active={block.id === activeId}
          />
        ))}
      </Cards>
      {!isReadOnly && (
        <div className="qv-doc-buttons">
          <Button disabled={areButtonsDisabled} onClick={() => openChooser({ what: 'section' })}>
            + Add section
          </Button>
          <Button
            disabled={areButtonsDisabled}
            onClick={() => openChooser({ what: 'clause', replacedId: null })}
          >
            + Add clause
          </Button>
        </div>
      )}
    </>
  )
}
