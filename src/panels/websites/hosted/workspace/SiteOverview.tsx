/*
 * Loads a summary of a site and turns it into entry points for the other sections. Count cards,
 * the calendar button and recent drafts all lead on through `openSection`, the drafts with their
 * own id. The load also has a side effect: it passes the site's time zone to the shared `forms`,
 * which other sections use. Everything below the load is drawn from that one response, and the AI
 * section additionally gets this component's props.
 */
import { useEffect } from 'react'
import { useLoad, useReloadWithRefreshGroup } from '../../../../kit/data/index.ts'
import {
  Button,
  HelpTrigger,
  HintText,
  List,
  RecordOrStatus,
  Row,
  Section,
  StatisticCard,
  StatisticCards,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { idAsIs, dictionary, list, number, object, text } from '../../../../lib/read.ts'
import { titleCaseKey } from '../../../../lib/text.ts'
import { AiConnectionCodeSection } from './AiConnectionCodeSection.tsx'
import { getSectionLabel, SECTIONS, type SectionProps } from './sections.ts'

/**
 * Dates are read as plain text and displayed as they arrive, without conversion to a time zone. A
 * draft's `id` is kept as it came, because it goes straight on to `openSection`.
 */
const readOverview = object({
  /** Number of records in each section. */
  counts: dictionary(number),
  scheduled_posts: list(object({ title: text, published_at: text })),
  upcoming_events: list(object({ title: text, starts_at: text })),
  recent_drafts: list(object({ id: idAsIs, kind: text, state: text, created_at: text })),
  /** Whether the account can use the site's AI tools. */
  ai: object({ state: text }),
  timezone: text,
})

/**
 * These names take precedence over the section's own label on a count card. For example, `media`
 * reads "Images", while a key that isn't listed here, such as `seo`, falls back to
 * `getSectionLabel`.
 */
const COUNT_LABELS: Readonly<Record<string, string>> = {
  pages: 'Pages',
  blog: 'Articles',
  events: 'Events',
  media: 'Images',
  forms: 'Messages',
}

/** Overview of a site: counts, upcoming publications and recent drafts. */
export function SiteOverview(props: SectionProps) {
  const { site, connection, openSection, forms } = props
  // The site's id is part of the key, so that one website's overview isn't taken for another's.
  const load = useLoad(
    ['hosted-overview', site.id],
    (signal) => connection.read('overview', readOverview, {}, signal),
    { reloadOn: ['websites'] },
  )
  // Joins the group that the header's refresh button runs. Without this, the button would leave
  // the overview as it is.
  useReloadWithRefreshGroup(connection.refreshes, load)
  // Only the overview loads the site's time zone. The forms in other sections also need it.
  const timeZone = load.data?.timezone
  // This changes an object outside the component, so it belongs in an effect and not in rendering.
  // Until the overview has loaded, or if the zone is empty, the forms keep the default they have.
  // A reload that returns the same zone doesn't run it again.
  useEffect(() => {
    if (timeZone) forms.setDefaultTimeZone(timeZone)
  }, [timeZone, forms])
  // The AI section is mounted when "Advanced" is opened, not with the rest of the overview. It
  // counts as active for the exact state `active`, and as inactive for any other text.
  return (
    <RecordOrStatus loadState={load}>
      {({ counts, scheduled_posts, upcoming_events, recent_drafts, ai }) => {
        // Brings the two differently named dates under `when`, so one list can show both. Articles
        // come first and events after them, each in the order of the response: two posts and one
        // event give rows 0, 1 and 2, with the event last whatever its date. The index in the row
        // key keeps items with equal titles apart.
        const upcomingItems = [
          ...scheduled_posts.map(({ title, published_at }) => ({ title, when: published_at })),
          ...upcoming_events.map(({ title, starts_at }) => ({ title, when: starts_at })),
        ]
        return (
          <>
            <StatisticCards isCompact aria-label="On this site">
              {Object.entries(counts).map(([key, count]) => {
                // The counts can hold keys that aren't sections. Those find nothing here, so their
                // card shows the number but gets no `onOpen`.
                const section = SECTIONS.find(({ value }) => value === key)
                return (
                  <StatisticCard
                    key={key}
                    label={COUNT_LABELS[key] ?? getSectionLabel(key)}
                    value={count}
                    onOpen={section && (() => openSection(section.value))}
                  />
                )
              })}
            </StatisticCards>
            <Section title="Next on your site" collapsible="never">
              {upcomingItems.length === 0 && (
                <HintText>No scheduled articles or upcoming events.</HintText>
              )}
              <List>
                {upcomingItems.map(({ title, when }, index) => (
                  <Row key={`${index} ${title}`} title={title} endContent={when} />
                ))}
              </List>
              <Toolbar>
                <Button size="small" icon="calendar" onClick={() => openSection('blog')}>
                  Open publishing calendar
                </Button>
              </Toolbar>
            </Section>
            {recent_drafts.length > 0 && (
              <Section title="Recent generated content" collapsible="never">
                <List>
                  {recent_drafts.map(({ id, kind, state, created_at }) => (
                    <Row
                      key={id}
                      title={`${titleCaseKey(kind)} · ${state}`}
                      endContent={created_at}
                      actions={
                        <Button
                          tone="quiet"
                          size="small"
                          icon="view"
                          onClick={() => openSection('jobs', id)}
                        >
                          View draft
                        </Button>
                      }
                    />
                  ))}
                </List>
              </Section>
            )}
            <Toolbar>
              <HelpTrigger buttonText="How this works" title="How this works">
                <p>
                  Choose Pages, Articles or Events to create and edit content. Preview a draft
                  before saving. Use Media for images and Design & templates for compatible site
                  designs.
                </p>
                <p>
                  You can also ask Quorvin to find a page, draft an article or check recent site
                  work.
                </p>
              </HelpTrigger>
            </Toolbar>
            <Section title="Advanced" icon="settings" mountOnOpen>
              <AiConnectionCodeSection {...props} isActive={ai.state === 'active'} />
            </Section>
          </>
        )
      }}
    </RecordOrStatus>
  )
}
