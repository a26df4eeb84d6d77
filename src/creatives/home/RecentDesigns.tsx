/*
 * Shows the first six designs of the design list as cards that open the design. ListOrStatus gets
 * the load state of the designs alone, while companies and projects serve only to word the note on
 * each card. Opening goes through the studio, whose busy flag is shared by all cards.
 */
import { Button, Card, Cards, ListOrStatus, Section } from '../../kit/ui/index.ts'
import { formatDate } from '../../lib/time.ts'
import type { DesignSummary } from '../document/records.ts'
import { useDesignList } from '../designs/library/useDesignList.ts'
import { describeCompanyAndProject, useCompanies, useOwnProjects } from '../companiesAndProjects.ts'
import { useOpenItemProps } from '../kit/useOpenItemProps.ts'
import { useStudio } from '../panel/useStudio.ts'
import { DesignThumbnail } from '../render/DesignThumbnail.tsx'
import '../render/design-cards.css'

const MAX_DESIGNS = 6

/** The latest designs, each with its company and project. */
export function RecentDesigns() {
  const { showTab } = useStudio()
  const load = useDesignList()
  const companies = useCompanies()
  const projects = useOwnProjects()
  // Nothing is sorted here, so the cards keep the order in which useDesignList returns the
  // designs.
  const recent = load.data?.slice(0, MAX_DESIGNS) ?? []
  // The update time goes on a second line of the note, which is left out when the design has no
  // updated_at.
  const describeDesign = (design: DesignSummary) =>
    `${describeCompanyAndProject(design, companies, projects)} · Revision ${design.revision}` +
    (design.updated_at ? `\nUpdated ${formatDate(design.updated_at)}` : '')
  return (
    <Section
      className="qv-recent-designs"
      collapsible="never"
      title="Pick up where you left off"
      endContent={
        <Button tone="quiet" size="small" onClick={() => showTab('Designs')}>
          All designs →
        </Button>
      }
    >
      <ListOrStatus
        loadState={load}
        count={recent.length}
        shape="cards"
        empty={{
          icon: 'image',
          title: 'A place for your next good idea',
          text: 'Choose a starting point above. You can add a client, project or brand whenever you’re ready.',
        }}
      >
        <Cards className="qv-design-cards" aria-label="Recent designs">
          {recent.map((design) => (
            <RecentDesignCard
              key={design.id}
              design={design}
              description={describeDesign(design)}
            />
          ))}
        </Cards>
      </ListOrStatus>
    </Section>
  )
}

function RecentDesignCard({ design, description }: { design: DesignSummary; description: string }) {
  // While the studio is busy, the card gets no onOpen handler, so that no other design can be
  // opened from here in the meantime.
  const { busy, openDesign } = useStudio()
  const { note, onOpen } = useOpenItemProps({
    open: () => openDesign(design.id),
    noteUnlessOpening: description,
  })
  return (
    <Card
      picture={<DesignThumbnail design={design} />}
      title={design.title}
      note={note}
      onOpen={busy ? undefined : onOpen}
    />
  )
}
