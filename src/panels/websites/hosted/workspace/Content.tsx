import { GenerateButton, WebsiteDraftGenerator } from '../publishing/WebsiteDraftGenerator.tsx'
import { PublishingSection } from '../publishing/PublishingSection.tsx'
import { useDraftGeneration } from '../publishing/useDraftGeneration.ts'
import { WebsiteContentList, NewRecordButton } from './WebsiteContentList.tsx'
import type { SectionProps } from './sections.ts'
import type { SiteRow } from './siteRows.ts'

export function WebsitePageList(props: SectionProps) {
  const generation = useDraftGeneration(props.site.id, 'page')
  return (
    <WebsiteContentList
      {...props}
      section="pages"
      getDateText={({ updated_at, created_at }) =>
        `Updated: ${updated_at || created_at || 'Not recorded'}`
      }
      tools={
        <>
          <NewRecordButton section="pages" openRecord={props.openRecord} />
          <GenerateButton {...generation} />
        </>
      }
    >
      <WebsiteDraftGenerator {...props} generation={generation} />
    </WebsiteContentList>
  )
}

export const Articles = (props: SectionProps) => (
  <PublishingSection {...props} section="blog" getDateText={formatArticleDate} />
)

export const Events = (props: SectionProps) => (
  <PublishingSection
    {...props}
    section="events"
    getDateText={({ starts_at, ends_at }) =>
      `Event: ${[starts_at || 'Not set', ends_at].filter(Boolean).join(' – ')}`
    }
  />
)

function formatArticleDate({ published_at, created_at, status }: SiteRow): string {
  if (!published_at) return `Created: ${created_at || 'Not recorded'}`
  return `${status === 'draft' ? 'Publication date' : 'Article date'}: ${published_at}`
}
