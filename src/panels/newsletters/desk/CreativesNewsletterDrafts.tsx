import { usePanelAdapter } from '../../../kit/context/index.ts'
import {
  useLoadRecord,
  useReloadWithRefreshGroup,
  type RefreshGroup,
} from '../../../kit/data/index.ts'
import { Button, ErrorNotices, HtmlDocumentFrame, Section } from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { id, list, object, text } from '../../../lib/read.ts'
import { ViewHeading } from './ViewHeading.tsx'

const request = createHttpClient({ fallbackMessage: 'Drafts from Creatives could not be loaded.' })

const readDrafts = object({
  drafts: list(object({ id, subject_line: text, list_name_cached: text, html_content: text })),
})

interface CreativesDraftsProps {
  onAsk: (text: string) => void
  refreshGroup: RefreshGroup
}

/**
 * Newsletter drafts that were copied from the "Creatives" design tool. Hidden if the user has no
 * access to that tool.
 */
export function CreativesNewsletterDrafts({ onAsk, refreshGroup }: CreativesDraftsProps) {
  const load = useLoadRecord(
    ['studio newsletter drafts'],
    (signal) => request('/api/creatives/newsletter-drafts', { signal, read: readDrafts }),
    // The status 403 means that the user has no access to the design tool. `isLost` is then true.
    { reloadOn: ['newsletters'], lostStatuses: [403], cacheForAnHour: true },
  )
  useReloadWithRefreshGroup(refreshGroup, load)
  const drafts = load.data?.drafts ?? []
  usePanelAdapter(drafts.length > 0 ? { view: 'Creatives newsletter review drafts' } : {})
  if (load.isLost) return null
  return (
    <>
      <ErrorNotices loadState={load} />
      {drafts.length > 0 && (
        <section className="qv-newsletters-part" aria-label="Creatives newsletter review drafts">
          <ViewHeading
            title="Creatives · ready for review"
            about="Local drafts awaiting your review. Nothing has been pushed to Mailchimp or sent."
          />
          {drafts.map((draft) => (
            <Section
              key={draft.id}
              title={[draft.subject_line || `Draft #${draft.id}`, draft.list_name_cached]
                .filter(Boolean)
                .join(' · ')}
              mountOnOpen
            >
              <div className="qv-newsletters-paper" data-size="small">
                <HtmlDocumentFrame
                  html={draft.html_content}
                  title={`Newsletter draft ${draft.id}`}
                />
              </div>
              <div>
                <Button
                  size="small"
                  icon="chat"
                  onClick={() =>
                    onAsk(
                      `Read local newsletter draft #${draft.id} and help me review its content and audience before any approval or sending.`,
                    )
                  }
                >
                  Review with Quorvin
                </Button>
              </div>
            </Section>
          ))}
        </section>
      )}
    </>
  )
}
