import { List, Row, Section } from '../../kit/ui/index.ts'
import { formatVersionDate, versionListEntries } from '../designs/versions/entries.ts'
import type { CreativeDesign } from '../document/records.ts'

interface MockupRevisionsSectionProps {
  design: CreativeDesign
  /** Number of the revision that the preview shows, if the user has opened one from this list. */
  openedRevision: number | null
  isDisabled: boolean
  onOpenRevision: (revision: number) => void
}

/** Lists all revisions of a mockup's design. Opening one shows the mockup as it was then. */
export function MockupRevisionsSection(props: MockupRevisionsSectionProps) {
  const { design, openedRevision, isDisabled, onOpenRevision } = props
  const getRevisionNote = (revision: number, createdAt: string | undefined) =>
    [formatVersionDate(createdAt), revision === design.revision && 'latest']
      .filter(Boolean)
      .join(' · ')
  return (
    <Section icon="clock" title="Versions & rollback">
      <List>
        {versionListEntries(design.revision, design.revisions).map(({ revision, created_at }) => (
          <Row
            key={revision}
            title={`Revision ${revision}`}
            note={getRevisionNote(revision, created_at)}
            selected={revision === openedRevision}
            onOpen={isDisabled ? undefined : () => onOpenRevision(revision)}
          />
        ))}
      </List>
    </Section>
  )
}
