import { Button, Cards } from '../../../../kit/ui/index.ts'
import type { DocumentBlock } from '../records.ts'
import { SectionCard, type SectionCardProps } from './SectionCard.tsx'

type SectionColumnProps = Omit<SectionCardProps, 'block' | 'isFirst' | 'isLast' | 'active'> & {
  blocks: readonly DocumentBlock[]
  activeId: number | null
}

/** The cards for editing all sections of a document, in order. Includes hidden sections. */
export function SectionCardList({ blocks, activeId, ...card }: SectionColumnProps) {
  const { openChooser, areButtonsDisabled, isReadOnly } = card
  return (
    <>
      <Cards size="wide" className="qv-doc-sections">
        {blocks.map((block, index) => (
          <SectionCard
            key={block.editor_key}
            {...card}
            block={block}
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
