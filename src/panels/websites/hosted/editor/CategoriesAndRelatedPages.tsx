import { useLoad } from '../../../../kit/data/index.ts'
import {
  CheckboxField,
  FieldGrid,
  HintText,
  VirtualList,
  Section,
  TextField,
} from '../../../../kit/ui/index.ts'
import { id, list, object, text, toTextOrEmpty, type Fields } from '../../../../lib/read.ts'
import type { SiteConnection } from '../createSiteConnection.ts'
import { labelFromKey, type ContentKind } from './content.ts'

interface CategoriesAndRelatedPagesProps {
  siteId: number
  connection: SiteConnection
  kind: ContentKind
  details: Fields
  onChange: (name: string, value: unknown) => void
}

const EVENT_FIELDS = ['organizer', 'organizer_url', 'cost', 'ticket_url']
const MAX_PAGES = 1000

const readPages = object({ items: list(object({ id, title: text })) })

/** Categories, related pages and other details of a page, article or event. */
export function CategoriesAndRelatedPages(props: CategoriesAndRelatedPagesProps) {
  const { siteId, connection, kind, details, onChange } = props
  const load = useLoad(['hosted-page-options', siteId], (signal) =>
    connection.read('page-options', readPages, {}, signal),
  )
  const isEvent = kind === 'events'
  const textFieldNames = [...(isEvent ? EVENT_FIELDS : ['author']), 'categories', 'tags']
  const relatedPageIds = Array.isArray(details['related_page_ids'])
    ? details['related_page_ids']
    : []
  const pages = load.data?.items ?? []
  return (
    <Section
      title={isEvent ? 'Organizer, tickets & related pages' : 'Categories & related pages'}
      hidesTitleFromAssistant
    >
      <FieldGrid columns={2}>
        {textFieldNames.map((name) => (
          <TextField
            key={name}
            label={labelFromKey(name)}
            assistantFieldName={`details.${name}`}
            value={toTextOrEmpty(details[name])}
            onChange={(value) => onChange(name, value)}
          />
        ))}
      </FieldGrid>
      {isEvent && (
        <CheckboxField
          label="All-day event"
          value={Boolean(details['all_day'])}
          onChange={(value) => onChange('all_day', value)}
        />
      )}
      <Section
        title={`Related pages (${relatedPageIds.length})`}
        hidesTitleFromAssistant
        mountOnOpen
      >
        {load.error && <HintText role="alert">Related pages could not be loaded.</HintText>}
        {pages.length > MAX_PAGES ? (
          <HintText>
            More than 1,000 pages are available. Manage associations in the site admin.
          </HintText>
        ) : (
          <VirtualList aria-label="Related pages">
            {pages.map((page) => (
              <li key={page.id}>
                <CheckboxField
                  label={page.title}
                  value={relatedPageIds.some((other) => Number(other) === page.id)}
                  onChange={(isRelated) => {
                    const otherIds = relatedPageIds.filter((other) => Number(other) !== page.id)
                    onChange('related_page_ids', isRelated ? [...otherIds, page.id] : otherIds)
                  }}
                />
              </li>
            ))}
          </VirtualList>
        )}
      </Section>
    </Section>
  )
}
